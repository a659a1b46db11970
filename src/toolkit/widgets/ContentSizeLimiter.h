#pragma once
#include <string>
#include "engine/interface/Graphics.h"

// Lets a label grow with its text up to a maximum width, or up to the width that it has at a maximum number of characters: with a
// maximum of 5, "Hello world" gets the width that "Hello" had. No template uses it yet.
class ContentSizeLimiter : public engine::RectPart {
 public:
  ENUM_IN_CLASS(Restriction, ByRectWidth, ByTextLenght)
  bool CheckIfOversized();  // true if the label has reached its limit
  void AtResized() override { Update(); }
  void AfterFrame() override;
  void Declare(engine::Declaration& d) override;

 private:
  void Update();
  void Limit();
  int TextLength() const;  // characters
  engine::Ref<engine::TextLabel> labelText;
  engine::Ref<engine::Fitter> fitter;  // sizes the label
  Restriction restriction = Restriction::ByRectWidth;
  float maxWidthAllowed = 100;  // units; with ByTextLenght, the label's width at the maximum length, once that was reached
  int maxTextLenghtAllowed = 5;
  std::string measuredText;  // text at the last measurement
  bool isLimiting = false;
};
