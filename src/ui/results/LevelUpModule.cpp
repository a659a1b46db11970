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
#include "game/vehicle/assembly/CarThumbs.h"
#include "toolkit/framework/Fader.h"
#include "toolkit/framework/Spinner.h"
#include "toolkit/framework/UIScreenManager.h"
#include "ui/dialogue/ConversationPopupBaseModule.h"
#include "ui/garage/PerformanceDisplay.h"

using namespace engine;

namespace UI {

REGISTER(LevelUpModule);
REGISTER(LevelUpNewCar);

// ---- a car

void LevelUpNewCar::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(m_Card);
  FIELD(m_Image);
  FIELD(m_ManufacturerImage);
  FIELD(m_CarNameText);
  FIELD(m_ManufacturerText);
  FIELD(m_PanelGroup);
  FIELD(m_PiBar);
}
void LevelUpNewCar::OnBinding(Row<DCar> car) {
  CarThumbs::Show(m_Image, car);
  m_ManufacturerImage->SetSprite(car->GetManufacturerIcon());
  m_ManufacturerText->SetText(car->GetNameOfManufacturer());
  DCar::SetTextFieldToCarDisplayName(m_CarNameText, car);
  m_PiBar->SetValue(car);
}
void LevelUpNewCar::PlayReveal() {
  constexpr float duration = .25f;  // s
  m_Card->object->SetActive(true);
  Tween::AnchorMove(m_Card, {100, 10}, duration)->SetRelative()->From()->SetUnscaled();
  Tween::Fade(m_Image, 0, duration / 2)->From()->SetEase(Ease::Linear)->SetUnscaled();
  Tween::AnchorMoveX(&RectOf(*m_PanelGroup->object), 40, duration)->SetRelative()->From()->SetDelay(2 * duration)->SetUnscaled();
  Tween::Fade(m_PanelGroup, 0, 2)->From()->SetDelay(2 * duration)->SetUnscaled();
}

// ---- animation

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

std::vector<Row<DCar>> LevelUpModule::GetNewCarsForLevel(int level) {
  std::vector<Row<DCar>> newCars;
  for (Row<DCar> car : DCar::AllCars())
    if (car->IsPlayable && car->unlockType == eUnlockType::UserLevel && car->userUnlockLevel == level) newCars.push_back(car);
  return newCars;
}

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
  waits.Reset();
  animationRoutine = StartRoutine(Play());
}
void LevelUpModule::OnClose() {
  UIModule::OnClose();
  StopAnimation();
  if (lastDialogue) lastDialogue->ClosePopup();
  if (caseAnimation) caseAnimation->SetLevelUpEffectsVisible(false);
}

void LevelUpModule::StopAnimation() {
  if (!animationRoutine) return;
  animationRoutine->Stop();  // which also unlocks the input
  animationRoutine = nullptr;
}

void LevelUpModule::Shake(float strength, float duration) {
  CompleteAndKill(shakeTween);  // resets the position; the last shake may still run if the player skips the pauses
  shakeTween = Tween::ShakePosition(object->Transform(), Vector3(strength, strength, 0), duration, {.vibrato = 20});
  shakeTween->SetUnscaled();
}

static void PopIn(Ref<RectTransform> part) {
  part->object->SetActive(true);
  Tween::Scale(part, 0, .4f)->From()->SetEase(Ease::OutBack)->SetUnscaled();
}

Routine LevelUpModule::Play() {
  const int level = Storage::User().UserLevel();
  const bool isTutorial = level == 1;
  const UIInputLockScope lock(/*lockInput=*/true);
  badge->SetLevel(level);
  co_await NextFrame();
  co_await Fader::WaitFadeToClear(1);
  Data_Audio::sounds().UIRespectLevelUp()->Play();
  PopIn(&badge->rect);
  co_await waits.Wait(.5f);
  PopIn(title);
  Shake(14, .4f);
  co_await waits.Wait(levelChangeDelay);
  co_await badge->TweenLevelUpRotation();
  Shake(24, .5f);
  co_await waits.Wait(newCarsRevealDelay);
  co_await RevealCars();

  if (isTutorial) {
    const UIInputLockScope unlock(/*lockInput=*/false);
    const Dialogue dialogue = ShowDialogue(Data_UI::TutorialPopup().Tutorial_LevelUp_1(), wordsOnCars, DialogueInput::Closes);
    while (dialogue && !dialogue->IsClosing()) co_await NextFrame();
    waits.Reset();  // the touch has closed the dialogue, and shouldn't speed up the animation
  }
  co_await waits.Wait(caseRevealDelay);
  PopIn(prizeCase);
  Data_Audio::sounds().UICaseSlam()->Play();
  Shake(14, .4f);
  if (isTutorial) lastDialogue = ShowDialogue(Data_UI::TutorialPopup().Tutorial_LevelUp_2(), wordsOnCase, DialogueInput::Ignored);
  co_await waits.Wait(buttonRevealDelay);
  buttonCollect->object->SetActive(true);
  buttonCollect->PlayRevealAnimation();
  co_await waits.Wait(.5f);
}

LevelUpModule::Dialogue LevelUpModule::ShowDialogue(
    Row<DConvoData> line, Ref<engine::RectTransform> position, DialogueInput input) {
  Popups::ConversationPopupSettings settings;
  settings.DarkBackground = Popups::ConversationDarkenBackground::Off;
  settings.AllowModalClickToClose = false;
  settings.ButtonRule =
      input == DialogueInput::Closes ? Popups::ConversationButtonRule::Always : Popups::ConversationButtonRule::Never;
  settings.IgnoreInput = input == DialogueInput::Ignored;
  const Dialogue dialogue = Popups::ConversationPopup::ShowConversationPopup(line, settings);
  if (dialogue && dialogue->currentPanel) dialogue->currentPanel->ChangePanelSize(position);
  return dialogue;
}

Routine LevelUpModule::RevealCars() {
  std::vector<Row<DCar>> unlockedCars = GetNewCarsForLevel(Storage::User().UserLevel() + 1);
  if (unlockedCars.empty()) co_return;
  newCars->object->SetActive(true);
  // All cards get their positions before the first one is revealed.
  for (size_t i = 0; i < std::min(unlockedCars.size(), MaxCars); ++i) {
    cars.push_back(carToClone->object->Copy(newCars->object)->Get<LevelUpNewCar>());
    cars.back()->object->SetActive(true);
    cars.back()->Bind(unlockedCars[i]);
  }
  for (size_t i = 0; i < cars.size(); ++i) {
    cars[i]->PlayReveal();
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
  // The player can press the button again.
  if (error != ErrorCode::SUCCESS) return ShowUnhandledError(item, error);
  if (IsDestroyed()) return;
  if (lastDialogue) lastDialogue->ClosePopup();  // another level-up may follow at once
  if (const Ref<UIScreenBase> screen = UIScreenManager::GetCurrentScreenInstance()) screen->HandleNextButton();
}

}  // namespace UI
