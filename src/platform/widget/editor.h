#pragma once
#include "platform/widget/widget.h"

/// Writes into the edit box that the player touched last.
class Editor {
 public:
  enum class Key { Back, Delete, Left, Right, First, Last, All, Done };
  static constexpr float margin = 10;  // pixels between the sides of a box and its text
  /// How far a long text is moved to the left, so that its caret stays in the box.
  static float pastEdge(const Widget& box, float caret) { return std::max(0.f, caret + 4 - (box.width - 2 * margin)); }
  void begin(Widget* box);   // null: the player has finished
  void placeCaret(float x);  // at the letter there, measured from the left of the box
  void type(std::string_view letters);
  void press(Key key);
  void compose(std::string letters);  // letters of an input method that the player has not confirmed yet
  const std::string& getComposed() const { return composed; }
  std::string getChosen() const;  // the marked text, to be copied; empty for a secret one
  void forget(Widget& widget) {
    if (box == &widget) {
      box = nullptr;
      composed = "";
    }
  }
  const Widget* getBox() const { return box; }
  bool isOpen() const { return box; }

 private:
  void erase(Key key);
  void dropChosen();
  void callEdited();
  Widget* box = nullptr;
  std::string composed;
};
