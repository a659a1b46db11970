#pragma once
#include <any>
#include <string>
#include <vector>
#include "engine/core/Routine.h"
#include "engine/interface/Graphics.h"
#include "toolkit/framework/AnimationDefinition.h"

// One of the texts that alternate on a button.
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
  virtual void Init(const std::any& data) = 0;
  virtual void UpdateStates() = 0;
  void StartRotating();  // starts with the first text
  engine::Ref<RaceModuleButtonText> CurrentButtonText() const { return buttonTexts.at(size_t(currentTextIndex)); }
  engine::Callback<> OnKeyIndexReached;  // called when the first text appears, or the one at keyIndex
  void AtDestruction() override { KillTweens(); }
  void Declare(engine::Declaration& d) override;

 protected:
  float rotationTime = 3;  // s for each text
  std::vector<engine::Ref<RaceModuleButtonText>> buttonTexts;
  int keyIndex = 0;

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

// Panels that slide in from the left one after another, each for a while.
class CyclingSceneObjectManager : public engine::Component {
 public:
  void StartCycling();
  void Clear();  // destroys the panels
  void AtEnable() override {
    if (!sceneObjectsToCycle.empty()) StartCycling();
  }
  void Declare(engine::Declaration& d) override;

  // ---- not called by the game yet
  void AddObject(engine::Ref<engine::SceneObject> panel);

 private:
  static constexpr float transitionDuration = .2f;  // s
  engine::Routine Cycle();
  float cycleDuration = 2;  // s
  std::vector<engine::Ref<engine::SceneObject>> sceneObjectsToCycle;
  int currentObjectIndex = 0;
  engine::Vector3 basePosition{0};   // of the visible panel
  engine::Vector3 leftPosition{0};   // where hidden panels wait
  engine::Vector3 rightPosition{0};  // where panels disappear
  engine::Ref<engine::RunningRoutine> cycling;
};
