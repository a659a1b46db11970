#pragma once
#include "engine/interface/Graphics.h"

// Gives the label on the same object a different font size for Chinese, Japanese and Korean. No template uses it yet.
class CJKFontSizer : public engine::Component {
 public:
  void SetCJKFontSize();  // applies the size for the current language
  void AtCreation() override;
  void AtFirstFrame() override;
  void Declare(engine::Declaration& d) override;

 private:
  // Font sizes in units. If the label shrinks to fit, these are the maximum sizes.
  float fontSizeCJK = 32;
  float fontSizeStandard = 32;
  engine::Ref<engine::TextLabel> label;
};
