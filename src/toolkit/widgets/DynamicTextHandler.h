#pragma once
#include <string>
#include "engine/interface/Graphics.h"

// Shows a text that the game doesn't control, such as the name of another player. Uses the rich label if its font has all
// characters, otherwise the plain one, which has the system's fonts.
class DynamicTextHandler : public engine::RectPart {
 public:
  std::string Text() const { return Shown()->Text(); }
  void SetText(const std::string& value);
  bool IsUsingRichText() const { return richText->IsEnabled(); }
  engine::Ref<engine::TextLabel> Shown() const { return IsUsingRichText() ? richText : plainText; }
  engine::Ref<engine::Graphic> Graphic() const { return Shown(); }
  void SetColor(engine::Color color) { Shown()->SetColor(color); }  // to be called after SetText, which may show the other label
  void SetMaterial(engine::Ref<engine::Material> material) {        // has no effect on the plain label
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
