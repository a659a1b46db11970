#pragma once
#include <any>
#include <string>
#include <vector>
#include "engine/core/Routine.h"
#include "engine/interface/Graphics.h"
#include "toolkit/framework/AnimationDefinition.h"

// One of the texts that a RotatingTextManager shows in turn, for example on the button for missions in the list of races.
class RaceModuleButtonText : public engine::RectPart {
 public:
  void SetText(const std::string& to);
  void ResetPos() { rect.SetAnchoredPosition({0, 0}); }
  void SetAlpha(float value) { GetCanvasGroup()->SetAlpha(value); }
  engine::Ref<engine::RectTransform> GetRectTransform() const { return &rect; }
  engine::Ref<engine::CanvasGroup> GetCanvasGroup() const { return rect.parts.group; }
  void Declare(engine::Declaration& d) override;

 private:
  engine::Ref<engine::TextLabel> text;
};

// Texts that alternate on a button. Subclasses provide the texts and start the rotation.
class RotatingTextManager : public engine::Component {
 public:
  virtual void Init(const std::any& data) = 0;  // called once by the button. data: what the subclass needs to choose its texts
  virtual void UpdateStates() = 0;              // called when the texts may have changed: renews them, then calls StartRotating
  void StartRotating();                         // starts with the first text
  engine::Ref<RaceModuleButtonText> CurrentButtonText() const { return buttonTexts.at(size_t(currentTextIndex)); }
  void AtDestruction() override { KillTweens(); }
  void Declare(engine::Declaration& d) override;

  // ---- not used by the game yet
  // Called each time that the text with the index keyIndex appears, and when the rotation begins again with the first text.
  engine::Callback<> OnKeyIndexReached;

 protected:
  float rotationTime = 3;  // s for which each text is shown
  std::vector<engine::Ref<RaceModuleButtonText>> buttonTexts;
  int keyIndex = 0;  // see OnKeyIndexReached

 private:
  static constexpr float animationDuration = .25f;  // s
  void Rotate();
  void ShowNext();
  void KillTweens();
  int currentTextIndex = 0;
  engine::Ref<engine::Tween> rotatingTextTween;
  engine::Ref<engine::Tween> fadeTween;
  engine::Ref<engine::Tween> moveTween;
};
