/*
 * Queues reports of progress and plays them one at a time. A report is turned into a ToastData,
 * waits in pendingToasts and is taken out by CheckPendingToasts, which starts a chain of
 * callbacks: slide in, FillBar, KeepOpen, CloseToast, AtClosed, and from there the next toast.
 * isToastShown is true for the whole chain and keeps a second toast from starting on the same
 * panel. The tweens started here are unscaled, so they don't depend on the game's time scale.
 */
#include "ui/missions/ToastManager.h"
#include "core/DzMath.h"
#include "engine/animation/Tween.h"
#include "engine/core/Register.h"
#include "game/meta/missions/MissionData.h"
#include "game/profile/UserData.h"
#include "game/profile/UserMissionsData.h"
#include "game/profile/UserSettingsData.h"
#include "toolkit/assets/Assets.h"
#include "ui/home/Header.h"

using namespace engine;

REGISTER(ToastManager);

void ToastManager::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(container);
  FIELD(completeContainer);
  FIELD(missionTitle);
  FIELD(progressBar);
  FIELD(character);
  CALL(OnToastPressed);
}
void ToastManager::OnAwake() { Storage::User().MissionsData().OnProgress.Add<&ToastManager::OnProgress>(this); }
void ToastManager::AtFirstFrame() {
  // Schedule can start a toast before the first frame, and hiding the container then would make
  // that toast invisible.
  if (!isToastShown) container->object->SetActive(false);
}
// A toast that is still open hasn't reached AtClosed, which would have unloaded its picture.
void ToastManager::OnDestroyed() { Assets::UnloadResourcesTexture(character); }

// ---- contents

ToastManager::ToastData ToastManager::MakeToast(MissionData& mission) {
  // The toast gets a copy of the values, so progress made while it waits doesn't change it.
  const DMission& row = *mission.Mission();
  ToastData toast{.ID = row.id, .character = row.dialogue ? row.dialogue->GetCharacter() : nullptr, .title = row.NameSplit()};
  // requiredValue keeps its default of 1, so the toast counts as complete and FillPanel leaves out
  // the bar.
  if (row.singleRaceGoal) toast.currentValue = 1;  // a mission for a single race gets a toast only when it is complete
  else if (row.condition == DMission::eGoalCondition::DistanceDriven) {
    toast.requiredValue = mission.GetDistanceRequiredRoundedAmount();
    toast.currentValue = mission.DistanceProgressAmount();
    // The last seen progress is stored in metres and has to be converted, so that the bar starts
    // in the same unit in which it ends.
    toast.previousValue = DzMath::MetersToDistance(float(mission.LastSeenProgress()));
    toast.valuesAreDistance = true;
    toast.progressSuffix = UserSettingsData::DistanceUnitName();
  } else {
    toast.requiredValue = float(mission.Required());
    // Capped at the goal: 12 of 10 is shown as 10, which still counts as complete.
    toast.currentValue = float(std::min(mission.Progress(), mission.Required()));
    toast.previousValue = float(mission.LastSeenProgress());
  }
  return toast;
}

void ToastManager::ScheduleToastMessage(Shared<MissionData> mission) {
  if (mission->Mission()->singleRaceGoal && !mission->IsComplete()) return;
  if (!IsInstantiated()) return mission->SetProgressAsSeen();
  // If an earlier toast of this mission still waits, the progress stays unseen, and the next toast shows it.
  const bool isScheduled = Instance()->Schedule(MakeToast(*mission));
  if (isScheduled) mission->SetProgressAsSeen();
}

void ToastManager::ScheduleToastMessage(Row<DCopy> title, Row<DStoryCharacter> character, const Progress& progress) {
  if (!IsInstantiated()) return;
  // The title's id serves as the key of the queue, so a second toast with the same title is
  // dropped while the first one waits.
  Instance()->Schedule({.ID = title->id,
      .character = character,
      .title = title->copy(),
      .requiredValue = float(progress.max),
      .currentValue = float(progress.current),
      .previousValue = float(progress.previous)});
}

bool ToastManager::Schedule(const ToastData& toast) {
  // Only waiting toasts are compared. The one on the screen has left the queue already, so new
  // progress of the same mission can line up behind it.
  if (std::ranges::find(pendingToasts, toast.ID, &ToastData::ID) != pendingToasts.end()) return false;
  pendingToasts.push_back(toast);
  CheckPendingToasts();
  return true;
}

// Allows toasts, or holds them back.
void ToastManager::CanShowToasts(bool to) {
  if (!IsInstantiated()) return;
  Instance()->canShowToasts = to;
  Instance()->CheckPendingToasts();
}

// ---- animation

void ToastManager::CheckPendingToasts() {
  // EachFrame asks again, so a toast that is held back here appears without a further call once
  // the obstacle is gone.
  if (isToastShown || !canShowToasts || pendingToasts.empty() || UI::Header::AreCoinsFlying()) return;
  isToastShown = true;
  // Copied, since the entry leaves the queue now while FillBar and KeepOpen read its values later.
  currentToastData = pendingToasts.front();
  pendingToasts.pop_front();
  FillPanel(currentToastData);
  container->SetAnchoredPosition(hiddenPosition);  // set each time, since a rotation of the device resets it
  container->object->SetActive(true);
  toastTween = Tween::AnchorMove(container, {0, 0}, .5f)->SetUnscaled()->OnComplete(To<&ToastManager::FillBar>(this));
}

void ToastManager::FillPanel(const ToastData& toast) {
  completeContainer->object->SetActive(false);
  missionTitle->SetText(toast.title);
  Assets::UnloadResourcesTexture(character);  // each picture that was loaded has to be unloaded once
  character->SetTexture(toast.character ? toast.character->GetCharacterImage(DStoryCharacter::eMood::Glad) : nullptr);
  character->SetEnabled(bool(toast.character));

  const bool hasBar = toast.requiredValue > 1;
  constexpr float bottomAboveBar = 60, bottomWithoutBar = 12;  // units; without a bar, the title is centred
  missionTitle->rect.SetOffsetMin({missionTitle->rect.OffsetMin().x, hasBar ? bottomAboveBar : bottomWithoutBar});
  progressBar->object->SetActive(hasBar);
  if (!hasBar) return;
  progressBar->Setup(toast.requiredValue, /*minValue=*/0, /*labelIsInt=*/!toast.valuesAreDistance, toast.progressSuffix);
  // The bar opens at the progress seen last, and FillBar moves it on after the slide. With 3 seen
  // before and 5 of 10 reached now, it starts at 3 and runs to 5.
  progressBar->SetProgress(toast.previousValue);
}

void ToastManager::FillBar() {
  if (progressBar->object->IsSwitchedOn())
    progressBar->AnimateToValue(currentToastData.currentValue, To<&ToastManager::KeepOpen>(this));
  else KeepOpen();
}

void ToastManager::KeepOpen() {
  constexpr float delayOfMark = .15f, openDuration = 1.75f;  // s
  // Both delays start now, so the mark has 1.6 s on the screen before the toast begins to leave.
  if (currentToastData.IsComplete()) Tween::Delay(delayOfMark, To<&ToastManager::ShowCompletedMark>(this))->SetUnscaled();
  toastTween = Tween::Delay(openDuration, To<&ToastManager::CloseToast>(this))->SetUnscaled();
}

void ToastManager::ShowCompletedMark() {
  completeContainer->object->SetActive(true);
  // From makes the given values the start: the mark fades in from 0 and shrinks from 1.4 to its
  // normal size.
  Tween::Fade(completeContainer->object->Get<CanvasGroup>(), 0, .1f)->From()->SetUnscaled();
  Tween::Scale(completeContainer, 1.4f, .25f)->From()->SetUnscaled();
}

void ToastManager::OnToastPressed() {
  // Stops the slide or the wait, whichever is running. Its completion would otherwise continue the
  // chain while the toast is closing.
  Kill(toastTween);
  CloseToast();
}

void ToastManager::CloseToast() {
  // If the toast is pressed while the bar is filling, the end of that animation would call
  // KeepOpen and close the toast a second time.
  progressBar->KillAnimateValue();
  toastTween = Tween::AnchorMove(container, hiddenPosition, .5f)
                   ->SetEase(Ease::InQuad)
                   ->SetUnscaled()
                   ->OnComplete(To<&ToastManager::AtClosed>(this));
}
void ToastManager::AtClosed() {
  // Has to be cleared before CheckPendingToasts, which does nothing while a toast is shown.
  isToastShown = false;
  container->object->SetActive(false);
  Assets::UnloadResourcesTexture(character);
  CheckPendingToasts();
}
