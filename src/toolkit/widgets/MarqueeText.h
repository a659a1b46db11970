#pragma once
#include <string>
#include "toolkit/widgets/DynamicTextHandler.h"

// Scrolls a label that is too long for its box, in an endless loop.
class MarqueeText : public engine::RectPart {
 public:
  void SetText(const std::string& text);
  void AtFirstFrame() override {
    Init();
    Setup();
  }
  void EachFrame() override;
  void Declare(engine::Declaration& d) override;

 protected:
  // DynamicMarqueeText overrides these two functions, since it has two labels.
  virtual engine::TextLabel& Label() { return *label; }
  virtual void Show(const std::string& text) { label->SetText(text); }

  void Setup();  // measures the text, and starts again from its beginning
  engine::Ref<engine::TextLabel> label;
  std::string originalText;

 private:
  void Init();                         // remembers the label's place and text in the template
  float Fit(const std::string& text);  // shows the text on one line, widens the label to it, and returns its width
  void UpdateCpt();                    // updates the speed of the text, marqueeCurrentSpeed

  bool awakeCalled = false;  // Init has run
  bool isNeeded = false;     // the text is too long for its box
  engine::Vector2 labelInitialPosition{0};
  float marqueeWidth = 0;         // width of the box
  float labelWidth = 0;           // width of the text and the gap that follows it
  float offset = 0;               // units scrolled in this loop
  float marqueeSpeed = 60;        // highest speed in units/s
  float marqueeCurrentSpeed = 0;  // units/s
  float pauseLeft = 0;            // s until the text moves on
};

// A MarqueeText for texts that can have any characters, such as players' names: see DynamicTextHandler. No template uses it yet.
class DynamicMarqueeText : public MarqueeText {
 public:
  void Declare(engine::Declaration& d) override;

 protected:
  engine::TextLabel& Label() override { return *dynamicLabel->Shown(); }
  void Show(const std::string& text) override { dynamicLabel->SetText(text); }

 private:
  engine::Ref<DynamicTextHandler> dynamicLabel;
};
