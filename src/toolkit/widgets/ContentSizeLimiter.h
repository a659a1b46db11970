#pragma once
#include <string>
#include "engine/interface/Graphics.h"

// Lets a label grow with its text up to a limit: a width (ByRectWidth), or the width of a text with a given number of characters
// (ByTextLenght). That width is measured when a text has exactly this length; until then, maxWidthAllowed applies to longer texts.
// No template uses this component yet.
class ContentSizeLimiter : public engine::RectPart {
 public:
  ENUM_IN_CLASS(Restriction, ByRectWidth, ByTextLenght)
  bool CheckIfOversized();  // true if the label has reached its limit
  void AtResized() override { Update(); }
  void AfterFrame() override;
  void Declare(engine::Declaration& d) override;

 private:
  void Update();           // calls Limit, unless that is running
  void Limit();            // fits the label to its text, then limits its width
  int TextLength() const;  // characters
  engine::Ref<engine::TextLabel> labelText;
  engine::Ref<engine::Fitter> fitter;  // sizes the label
  Restriction restriction = Restriction::ByRectWidth;
  float maxWidthAllowed = 100;  // units; ByTextLenght replaces it by the measured width
  int maxTextLenghtAllowed = 5;
  std::string measuredText;  // text at the last measurement
  bool isLimiting = false;
};
