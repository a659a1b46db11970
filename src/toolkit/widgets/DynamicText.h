#pragma once
#include <string>
#include "engine/core/Curve.h"
#include "engine/interface/Graphics.h"

// Shows a text that the game doesn't control, above all names of other players: in the rich label if its font has all characters,
// else in the plain one, which uses the system's fonts.
class DynamicTextHandler : public engine::RectPart {
 public:
  std::string Text() const { return Shown()->Text(); }
  void SetText(const std::string& value);
  bool IsUsingRichText() const { return richText->IsEnabled(); }
  engine::Ref<engine::TextLabel> Shown() const { return IsUsingRichText() ? richText : plainText; }
  engine::Ref<engine::Graphic> Graphic() const { return Shown(); }
  void SetColor(engine::Color color) { Shown()->SetColor(color); }
  void SetMaterial(engine::Ref<engine::Material> material) {
    if (IsUsingRichText() && material) richText->SetMaterial(material);
  }

  void AtCreation() override;
  void Declare(engine::Declaration& d) override;

  // ---- not called by the game yet
  engine::Ref<engine::SceneObject> TextSceneObject() const { return Shown()->object; }
  engine::Ref<engine::TextLabel> GetRichText() const { return richText; }
  engine::Ref<engine::TextLabel> GetPlainText() const { return plainText; }
  std::string FilterMissingCharacterAndSurrogate(const std::string& text) const;  // removes unsupported characters from both ends

 private:
  engine::Ref<engine::TextLabel> richText;
  engine::Ref<engine::TextLabel> plainText;
};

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
  virtual engine::TextLabel& Label() { return *label; }
  virtual void Show(const std::string& text) { label->SetText(text); }
  void Setup();
  engine::Ref<engine::TextLabel> label;
  std::string originalText;

 private:
  static constexpr float easingDistance = 40;  // units before the end of a loop where the text begins to slow down
  static constexpr float startDelay = 2;       // s before it starts to move
  void Init();
  float Fit(const std::string& text);  // shows the text, fits the label to it and returns the width
  void UpdateCpt();                    // updates the current speed

  bool awakeCalled = false;  // Init has run
  bool isNeeded = false;     // the text is too long for its box
  engine::Vector2 labelInitialPosition{0};
  float marqueeWidth = 0;         // width of the box
  float labelWidth = 0;           // width of one loop
  float offset = 0;               // units scrolled in this loop
  float marqueeSpeed = 60;        // highest speed in units/s
  float marqueeCurrentSpeed = 0;  // units/s
  float startDelayElapsed = 0;    // s left before it moves
  std::string delimiter = std::string(10, ' ');
};

// The same for a text that the game doesn't control.
class DynamicMarqueeText : public MarqueeText {
 public:
  void Declare(engine::Declaration& d) override;

 protected:
  engine::TextLabel& Label() override { return *dynamicLabel->Shown(); }
  void Show(const std::string& text) override { dynamicLabel->SetText(text); }

 private:
  engine::Ref<DynamicTextHandler> dynamicLabel;
};

namespace RichTextHelpers {
// Places the image over the first '*' of the label, yOffset units higher. Every '*' becomes a blank.
void PlaceImageAtCharacter(engine::Ref<engine::TextLabel> label, engine::Ref<engine::Graphic> image, float yOffset);
}  // namespace RichTextHelpers
