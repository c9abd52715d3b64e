#include "core/run/logo.h"

#include "platform/widget/brush.h"
#include "platform/widget/screen.h"

Logo::Logo() : picture(&the<Screen>().getRoot().add(std::make_unique<Widget>(Widget::Kind::Picture, "logo"))) {
  const Widget& root = the<Screen>().getRoot();
  picture->setPictureName("ui/other/logo.png");
  picture->setIntParam("ownSize", 1);
  picture->restyle([](TextStyle& style) {
    style.align = Align::Center;
    style.middle = true;
  });
  picture->setText("游戏世界");  // shown in this size if there is no such picture
  picture->setSize(480, 240);
  picture->setPosition((root.width - picture->width) / 2, (root.height - picture->height) / 2);
  picture->opacity = 0;
  // Also draws the landscape of the update and the login, though nobody can see it yet: it takes a while to be ready, and otherwise both
  // would begin with a black screen.
  picture->paint = [width = root.width, height = root.height](Brush& brush) {
    brush.faded(0).picture("login_bg.png", {0, 0, width, height});
  };
  picture->runAction(Action::sequence({Action::fadeIn(0.2), Action::delay(0.5), Action::fadeOut(0.3)}));
}
Logo::~Logo() { picture->removeSelf(); }
