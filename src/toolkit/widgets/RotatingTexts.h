#pragma once
#include <any>
#include <string>
#include <vector>
#include "engine/core/Routine.h"
#include "engine/interface/Graphics.h"
#include "toolkit/framework/AnimationDefinition.h"

// One text of a RotatingTextManager, for example on the button for missions in the list of races.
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
  virtual void Init(const std::any& data) = 0;  // called once by the button. data: for subclasses whose texts depend on it
  virtual void UpdateStates() = 0;              // called when the texts may have changed: renews them, then calls StartRotating
  void StartRotating();                         // starts with the first text
  engine::Ref<RaceModuleButtonText> CurrentButtonText() const { return buttonTexts.at(size_t(currentTextIndex)); }
  void AtDestruction() override { KillTweens(); }
  void Declare(engine::Declaration& d) override;

  // ---- not used by the game yet
  engine::Callback<> OnKeyIndexReached;  // called when the first text appears again, and when the one at keyIndex does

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
