#pragma once
#include "data/cars/DCar.h"
#include "ui/cases/CaseAnimation.h"
#include "ui/dialogue/ConversationPopup.h"
#include "ui/framework/UIModule.h"
#include "ui/widgets/KovraButton.h"

class DServerCall;

namespace UI {

// Celebrates a new level: its number, the cars that it unlocks, and a case. The button at its end claims it.
class LevelUpModule : public UIModule {
 public:
  static constexpr size_t MaxCars = 3;
  void SetCaseAnimation(engine::Ref<CaseAnimation> to) { caseAnimation = to; }
  static std::vector<Row<DCar>> GetNewCarsForLevel(int level);         // in the order of the sheet
  void OnCollectRewardsClicked();
  void AtDisable() override { StopAnimation(); }
  void Declare(engine::Declaration& d) override;

 protected:
  void OnOpen() override;
  void OnClose() override;

 private:
  engine::Routine Play();
  engine::Routine RevealCars();
  void StopAnimation();
  void Shake(float strength, float duration) const;
  void OnLevelClaimed(Row<DServerCall> item, int error);

  engine::Ref<CaseAnimation> caseAnimation;
  engine::Ref<engine::RectTransform> badge, title, newCars, prizeCase;
  engine::Ref<engine::TextLabel> levelText;
  engine::Ref<engine::SceneObject> carToClone;
  engine::Ref<engine::RawImage> caseImage;
  engine::Ref<KovraButton> buttonCollect;
  float levelChangeDelay = .7f, newCarsRevealDelay = .6f, caseRevealDelay = .5f, buttonRevealDelay = .5f;          // s of real time

  std::vector<engine::Ref<engine::SceneObject>> cars;
  engine::Ref<Popups::ConversationPopup> lastWords;    // of the tutorial
  engine::Ref<engine::RunningRoutine> animationRoutine;
};

}  // namespace UI
