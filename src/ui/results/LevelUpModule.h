#pragma once
#include <cstddef>
#include <vector>
#include "game/data/cars/DCar.h"
#include "toolkit/framework/SkippableWaits.h"
#include "toolkit/framework/UIModule.h"
#include "toolkit/widgets/DataBinderBehaviour.h"
#include "toolkit/widgets/KovraButton.h"
#include "ui/cases/CaseAnimation.h"
#include "ui/dialogue/ConversationPopup.h"
#include "ui/results/LevelUpQdBadge.h"

class CarPIBar;
class DServerCall;

namespace UI {

// The card of a car that the new level unlocks: manufacturer, name and performance.
class LevelUpNewCar : public DataBinderBehaviour<Row<DCar>> {
 public:
  void PlayReveal();  // first the car, then its details
  void Declare(engine::Declaration& d) override;

 protected:
  void OnBinding(Row<DCar> car) override;

 private:
  engine::Ref<engine::RectTransform> m_Card;
  engine::Ref<engine::RawImage> m_Image;
  engine::Ref<engine::Image> m_ManufacturerImage;
  engine::Ref<engine::TextLabel> m_CarNameText;
  engine::Ref<engine::TextLabel> m_ManufacturerText;
  engine::Ref<engine::CanvasGroup> m_PanelGroup;
  engine::Ref<CarPIBar> m_PiBar;
};

// Celebrates a new level: shows its number, the unlocked cars and a case, then the button that claims it. A touch speeds it up.
class LevelUpModule : public UIModule {
 public:
  static constexpr size_t MaxCars = 3;
  void SetCaseAnimation(engine::Ref<CaseAnimation> to) { caseAnimation = to; }
  static std::vector<Row<DCar>> GetNewCarsForLevel(int level);  // in the order of the sheet
  void OnCollectRewardsClicked();
  void AtDisable() override { StopAnimation(); }
  void Declare(engine::Declaration& d) override;

 protected:
  void OnOpen() override;
  void OnClose() override;

 private:
  engine::Routine Play();
  engine::Routine RevealCars();
  using Dialogue = engine::Ref<Popups::ConversationPopup>;
  enum class DialogueInput { Closes, Ignored };  // Ignored: the screen's own button continues
  static Dialogue ShowDialogue(Row<DConvoData> line, engine::Ref<engine::RectTransform> position, DialogueInput input);
  void StopAnimation();
  void Shake(float strength, float duration);  // strength: units; duration: s of real time
  void OnLevelClaimed(Row<DServerCall> item, int error);

  engine::Ref<CaseAnimation> caseAnimation;
  engine::Ref<LevelUpQdBadge> badge;
  engine::Ref<engine::RectTransform> title;
  engine::Ref<engine::RectTransform> newCars;
  engine::Ref<engine::RectTransform> prizeCase;
  // Positions of the tutorial's dialogues
  engine::Ref<engine::RectTransform> wordsOnCars;
  engine::Ref<engine::RectTransform> wordsOnCase;
  engine::Ref<LevelUpNewCar> carToClone;
  engine::Ref<engine::RawImage> caseImage;
  engine::Ref<KovraButton> buttonCollect;
  // Pauses before each step, in s of real time
  float levelChangeDelay = .7f;
  float newCarsRevealDelay = .6f;
  float caseRevealDelay = .5f;
  float buttonRevealDelay = .5f;

  std::vector<engine::Ref<LevelUpNewCar>> cars;
  SkippableWaits waits;
  Dialogue lastDialogue;  // of the tutorial
  engine::Ref<engine::RunningRoutine> animationRoutine;
  engine::Ref<engine::Tween> shakeTween;
};

}  // namespace UI
