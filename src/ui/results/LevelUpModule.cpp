/*
 * Plays the level-up celebration as one routine, then claims the reward from the server. OnOpen
 * clears what an earlier run left and starts Play, which reveals the badge, the title, the new
 * cars, the case and the button in turn, with pauses that share one waits object. The level in the
 * profile rises when the reward is collected, so the animation treats the stored level plus one as
 * the new one. After a successful claim, the current screen decides what comes next.
 */
#include "ui/results/LevelUpModule.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "game/data/sheets/audio/sounds.h"
#include "game/data/sheets/common/InstantCases.h"
#include "game/data/sheets/common/Tracking.h"
#include "game/data/sheets/ui/TutorialPopup.h"
#include "game/profile/UserData.h"
#include "game/profile/server/ErrorCode.h"
#include "game/profile/server/UnhandledError.h"
#include "toolkit/framework/Fader.h"
#include "toolkit/framework/Spinner.h"
#include "toolkit/framework/UIScreenManager.h"
#include "ui/dialogue/ConversationPopupBaseModule.h"

using namespace engine;

namespace UI {

REGISTER(LevelUpModule);

void LevelUpModule::Declare(Declaration& d) {
  UIModule::Declare(d);
  FIELD(badge);
  FIELD(title);
  FIELD(newCars);
  FIELD(prizeCase);
  FIELD(carToClone);
  FIELD(caseImage);
  FIELD(buttonCollect);
  FIELD(wordsOnCars);
  FIELD(wordsOnCase);
  FIELD(levelChangeDelay);
  FIELD(newCarsRevealDelay);
  FIELD(caseRevealDelay);
  FIELD(buttonRevealDelay);
  CALL(OnCollectRewardsClicked);
}

static std::vector<Row<DCar>> GetNewCarsForLevel(int level) {  // returns the cars in the order of the data sheet
  std::vector<Row<DCar>> newCars;
  for (Row<DCar> car : DCar::AllCars())
    if (car->IsPlayable && car->unlockType == eUnlockType::UserLevel && car->userUnlockLevel == level) newCars.push_back(car);
  return newCars;
}

// The old routine has to stop before the cards are destroyed, since RevealCars iterates over them
// between its pauses. The parts that Play reveals start hidden, and the screen stays black until
// Play fades it in.
void LevelUpModule::OnOpen() {
  UIModule::OnOpen();
  StopAnimation();
  Data_Common::Tracking().Screen_LevelUp()->LogScreen();
  Fader::GotoBlack();
  if (caseAnimation) {
    caseAnimation->Reset();
    caseAnimation->SetLevelUpEffectsVisible(true);
  }
  for (const Ref<SceneObject> part : {badge->object, title->object, newCars->object, prizeCase->object, buttonCollect->object})
    part->SetActive(false);
  carToClone->object->SetActive(false);
  for (auto& card : cars) card->object->Destroy();
  cars.clear();
  caseImage->SetTexture(Data_Common::InstantCases().LevelUp()->GetTexture());
  // Forgets a touch from an earlier run, which would otherwise shorten the pauses of this one.
  waits.Reset();
  animationRoutine = StartRoutine(Play());
}

void LevelUpModule::OnClose() {
  UIModule::OnClose();
  StopAnimation();
  if (lastDialogue) lastDialogue->ClosePopup();
  if (caseAnimation) caseAnimation->SetLevelUpEffectsVisible(false);
}

// Can be called repeatedly: closing and disabling both end up here, and a second call finds no
// routine.
void LevelUpModule::StopAnimation() {
  if (!animationRoutine) return;
  animationRoutine->Stop();  // also unlocks the input
  animationRoutine = nullptr;
}

void LevelUpModule::Shake(float strength, float duration) {
  CompleteAndKill(shakeTween);  // resets the position; the last shake may still run if the player skips the pauses
  shakeTween = Tween::ShakePosition(object->Transform(), Vector3(strength, strength, 0), duration, {.vibrato = 20});
  shakeTween->SetUnscaled();
}

// From() reverses the tween: the part grows from scale 0 to the scale it has now, and overshoots a
// little because of OutBack.
static void PopIn(Ref<RectTransform> part) {
  part->object->SetActive(true);
  Tween::Scale(part, 0, .4f)->From()->SetEase(Ease::OutBack)->SetUnscaled();
}

Routine LevelUpModule::Play() {
  const int level = Storage::User().UserLevel();  // increases when the player collects the reward
  const bool isTutorial = level == 1;             // the first level-up is explained
  const UIInputLockScope lock(/*lockInput=*/true);
  badge->SetLevel(level);
  co_await NextFrame();
  co_await Fader::WaitFadeToClear(1);
  Data_Audio::sounds().UIRespectLevelUp()->Play();
  PopIn(&badge->rect);
  co_await waits.Wait(.5f);
  PopIn(title);
  ShakeLightly();
  co_await waits.Wait(levelChangeDelay);
  co_await badge->TweenLevelUpRotation();
  ShakeStrongly();
  co_await waits.Wait(newCarsRevealDelay);
  // With a stored level of 4, the badge is set to 4 at the start, and the cars shown here are
  // those with userUnlockLevel 5.
  co_await RevealCars(level + 1);

  if (isTutorial) {
    // Ends with this block, so the outer lock holds again while the case is revealed.
    const UIInputLockScope unlock(/*lockInput=*/false);  // lets the player close the dialogue
    const Dialogue dialogue = ShowDialogue(Data_UI::TutorialPopup().Tutorial_LevelUp_1(), wordsOnCars, DialogueInput::Closes);
    while (dialogue && !dialogue->IsClosing()) co_await NextFrame();
    waits.Reset();  // the touch has closed the dialogue, and shouldn't speed up the animation
  }
  co_await waits.Wait(caseRevealDelay);
  PopIn(prizeCase);
  Data_Audio::sounds().UICaseSlam()->Play();
  ShakeLightly();
  if (isTutorial) lastDialogue = ShowDialogue(Data_UI::TutorialPopup().Tutorial_LevelUp_2(), wordsOnCase, DialogueInput::Ignored);
  co_await waits.Wait(buttonRevealDelay);
  buttonCollect->object->SetActive(true);
  buttonCollect->PlayRevealAnimation();
  // Keeps the routine, and with it the input lock, alive while the button appears. The lock is
  // released when this last wait is over.
  co_await waits.Wait(.5f);
}

// With Ignored, the dialogue gets no button and takes no input, so it stays until OnClose or
// OnLevelClaimed closes it. The result may be null, which the callers check.
LevelUpModule::Dialogue LevelUpModule::ShowDialogue(
    Row<DConvoData> line, Ref<engine::RectTransform> position, DialogueInput input) {
  Popups::ConversationPopupSettings settings;
  settings.DarkBackground = Popups::ConversationDarkenBackground::Off;
  settings.ButtonRule =
      input == DialogueInput::Closes ? Popups::ConversationButtonRule::Always : Popups::ConversationButtonRule::Never;
  settings.IgnoreInput = input == DialogueInput::Ignored;
  const Dialogue dialogue = Popups::ConversationPopup::ShowConversationPopup(line, settings);
  if (dialogue && dialogue->currentPanel) dialogue->currentPanel->ChangePanelSize(position);
  return dialogue;
}

// Returns without a pause if the level unlocks no car, and newCars then stays hidden. If it
// unlocks five, the first three in sheet order are shown, which takes 1.5 s at .5 s a card unless
// the player skips the pauses.
Routine LevelUpModule::RevealCars(int newLevel) {
  constexpr size_t maxCars = 3;
  std::vector<Row<DCar>> unlockedCars = GetNewCarsForLevel(newLevel);
  if (unlockedCars.empty()) co_return;
  if (unlockedCars.size() > maxCars) unlockedCars.resize(maxCars);
  newCars->object->SetActive(true);
  // All cards get their positions before the first one is revealed.
  for (const Row<DCar> car : unlockedCars) {
    cars.push_back(carToClone->object->Copy(newCars->object)->Get<LevelUpNewCar>());
    cars.back()->object->SetActive(true);
    cars.back()->Bind(car);
  }
  for (const Ref<LevelUpNewCar>& card : cars) {
    card->PlayReveal();
    Data_Audio::sounds().UIRewardsCardFlyout()->Play();
    co_await waits.Wait(.5f);
  }
}

void LevelUpModule::OnCollectRewardsClicked() {
  Spinner::Show();
  Storage::User().LevelUp(To<&LevelUpModule::OnLevelClaimed>(this));
}

void LevelUpModule::OnLevelClaimed(Row<DServerCall> item, int error) {
  Spinner::Hide();
  if (error != ErrorCode::SUCCESS) return ShowUnhandledError(item, error);  // the player can press the button again
  // The answer may arrive after the module is gone, so this check comes before any member is used.
  if (IsDestroyed()) return;
  if (lastDialogue) lastDialogue->ClosePopup();  // another level-up may follow at once
  if (const Ref<UIScreenBase> screen = UIScreenManager::GetCurrentScreenInstance()) screen->HandleNextButton();
}

}  // namespace UI
