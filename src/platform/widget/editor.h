#pragma once
#include "platform/widget/widget.h"

/// Writes into the edit box that the player touched last.
class Editor {
 public:
  enum class Key { Back, Delete, Left, Right, First, Last, All, Done };
  static constexpr float margin = 10;  // of the text in its box
  static float pastEdge(const Widget& box, float caret) { return std::max(0.f, caret + 4 - (box.width - 2 * margin)); }
  void begin(Widget* box);  // nothing: the player is done
  void point(float x);      // at a letter, from the left of the box
  void type(std::string_view letters);
  void press(Key key);
  void compose(std::string letters);  // of an input method, not decided yet
  const std::string& getComposed() const { return composed; }
  std::string getChosen() const;  // nothing of a secret
  void forget(Widget& widget) {
    if (box == &widget) box = nullptr, composed = "";
  }
  const Widget* getBox() const { return box; }
  bool isOpen() const { return box; }

 private:
  void dropChosen();
  void changed();
  Widget* box = nullptr;
  std::string composed;
};
