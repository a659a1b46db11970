#pragma once
#include <cstddef>
#include <vector>
#include "game/data/cars/DCar.h"
#include "toolkit/framework/SkippableWaits.h"
#include "toolkit/framework/UIModule.h"
#include "toolkit/widgets/KovraButton.h"
#include "ui/cases/CaseAnimation.h"
#include "ui/dialogue/ConversationPopup.h"
#include "ui/results/LevelUpNewCar.h"
#include "ui/results/LevelUpQdBadge.h"

class DServerCall;

namespace UI {

// Celebrates a new level: shows its number, the unlocked cars and a case, and finally the button that claims the case. A touch
// speeds it up.
class LevelUpModule : public UIModule {
 public:
  void SetCaseAnimation(engine::Ref<CaseAnimation> animation) { caseAnimation = animation; }
  void OnCollectRewardsClicked();
  void AtDisable() override { StopAnimation(); }
  void Declare(engine::Declaration& d) override;

 protected:
  void OnOpen() override;
  void OnClose() override;

 private:
  using Dialogue = engine::Ref<Popups::ConversationPopup>;
  enum class DialogueInput { Closes, Ignored };  // Ignored: the screen's own button continues

  engine::Routine Play();
  engine::Routine RevealCars(int newLevel);
  static Dialogue ShowDialogue(Row<DConvoData> line, engine::Ref<engine::RectTransform> position, DialogueInput input);
  void StopAnimation();
  void ShakeLightly() { Shake(14, .4f); }
  void ShakeStrongly() { Shake(24, .5f); }
  void Shake(float strength, float duration);  // strength: units; duration: s of real time
  void OnLevelClaimed(Row<DServerCall> item, int error);

  // ---- set by the template
  engine::Ref<LevelUpQdBadge> badge;
  engine::Ref<engine::RectTransform> title;
  engine::Ref<engine::RectTransform> newCars;
  engine::Ref<engine::RectTransform> prizeCase;
  // Positions of the tutorial's dialogues: while the cars are shown, and with the case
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

  // ---- state
  engine::Ref<CaseAnimation> caseAnimation;
  std::vector<engine::Ref<LevelUpNewCar>> cars;
  SkippableWaits waits;
  Dialogue lastDialogue;  // the tutorial's last dialogue
  engine::Ref<engine::RunningRoutine> animationRoutine;
  engine::Ref<engine::Tween> shakeTween;
};

}  // namespace UI
