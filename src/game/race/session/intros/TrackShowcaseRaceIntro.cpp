/*
 * Plays an animated presentation on a separate stage while the race's camera is switched off.
 * OnPlay opens the conversation first, because HasDialog decides how the rest runs: with a popup,
 * closing it completes the intro and taps don't skip; without one, a tap jumps to the animation's
 * last state, whose trigger completes the intro. OnCompleted switches the race's camera on again
 * and hides the stage, whereas Reset only clears the play state, the animator's flags and the
 * conversation.
 */
#include "game/race/session/intros/TrackShowcaseRaceIntro.h"
#include "engine/animation/Tween.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "engine/input/Input.h"
#include "engine/render/Camera.h"
#include "game/data/races/DSeriesRace.h"
#include "game/meta/missions/ConversationLine.h"
#include "game/meta/missions/MissionData.h"
#include "game/profile/UserData.h"
#include "game/profile/UserProgressData.h"
#include "game/race/cameras/CarCamera.h"
#include "game/race/cinematics/VehicleAnimationSwapper.h"
#include "game/race/effects/CameraWeatherFx.h"
#include "game/race/effects/ShadowProjectionManager.h"
#include "game/race/modes/DTraining.h"
#include "game/race/session/GameEngine.h"
#include "game/race/session/RaceLoader.h"
#include "game/vehicle/assembly/Vehicle.h"
#include "toolkit/framework/UIPopupManager.h"

using engine::Ref;

namespace KovraEngine {

REGISTER(TrackShowcaseRaceIntro);

static const engine::Vector3 stagePosition(-5000, -5000, 5000);  // out of sight of the race
static constexpr float popupDelay = .5f;                         // s; the player first sees the stage

// A retry hides the intro whatever the mode. HideDialogue counts only while the game mode is
// training, even if currentGameMode still holds a training.
bool TrackShowcaseRaceIntro::IsHidden() {
  const Ref<RaceLoader> loader = RaceLoader::InstanceOrDefault();
  const bool isRetry = loader && loader->IsRetry();
  const UserProgressData& progress = Storage::User().ProgressData();
  auto* training = dynamic_cast<DTraining*>(progress.currentGameMode.Get());
  const bool isHiddenInTraining = progress.eGameMode == eGameMode::Training && training && training->HideDialogue;
  return isRetry || isHiddenInTraining;
}

void TrackShowcaseRaceIntro::Declare(engine::Declaration& d) {
  Component::Declare(d);
  OPTIONAL(m_Animator);
  OPTIONAL(m_CameraRig);
  OPTIONAL(m_VehicleSwapper);
  FIELD(m_AnimatorTriggersDialog);
  CALL(TriggerDialogShow);
  CALL(TriggerDialogHide);
  CALL(TriggerShowcaseComplete);
  CALL(SkipToEnd);
}

void TrackShowcaseRaceIntro::AtCreation() {
  if (!m_Animator) m_Animator = object->Get<engine::Animator>();
  // An animation that OnPlay has already started must not be switched off here, hence the check of
  // mPlaying.
  if (m_Animator && !mPlaying) m_Animator->SetEnabled(false);
  if (m_CameraRig) CameraWeatherFx::Bind(m_CameraRig);
}

// If there is a swapper, the former car is released from it and hidden before the handle changes,
// since mVehicle no longer leads to it afterwards. Passing the same car again leaves it attached.
void TrackShowcaseRaceIntro::SetVehicle(Ref<Vehicles::Vehicle> vehicle) {
  if (vehicle == mVehicle) return;
  if (mVehicle && m_VehicleSwapper) {
    m_VehicleSwapper->ReleaseVehicle(/*newVehicleParent=*/nullptr);
    mVehicle->object->SetActive(false);
  }
  mVehicle = vehicle;
}

void TrackShowcaseRaceIntro::ShowRaceCamera(bool show) const {
  Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  if (race && race->Camera() && race->Camera()->Camera()) race->Camera()->Camera()->SetEnabled(show);
}

// ---- play

// Makes this car the centre of the area with soft shadows, since the stage is far from the race.
static void SetShadowCenter(Ref<engine::SceneObject> car) {
  if (const auto shadows = ShadowProjectionManager::InstanceOrDefault()) shadows->SetCoreObject(car);
}

void TrackShowcaseRaceIntro::OnPlay() {
  mPlaying = true;
  mShowcaseCompleteTriggered = false;
  OpenDialog();  // opens before the animation starts, which depends on whether there is a conversation
  object->Transform()->SetPosition(stagePosition);
  if (m_VehicleSwapper && mVehicle) m_VehicleSwapper->ReplaceWithVehicle(mVehicle);
  SetShadowCenter(mVehicle ? mVehicle->object : nullptr);
  if (m_Animator) {
    m_Animator->SetEnabled(true);
    m_Animator->Play("Start");
    m_Animator->SetBool("Playing", true);
    m_Animator->SetBool("DialogActive", HasDialog());
    m_Animator->Update(0);  // shows the first frame at once
  }
  ShowRaceCamera(false);
  mUpdateLoop = [this] {
    // Share of the animation in which taps are ignored, so that the tap that started the race doesn't skip it.
    constexpr float ignoredShare = .05f;
    // If the animation lasts 20 s, taps count after the first second (.05 × 20). Without an
    // animator, taps don't skip.
    if (m_Animator && m_Animator->NormalizedTime() > ignoredShare && engine::Input::IsAnyPressed()) SkipToEnd();
  };
}

void TrackShowcaseRaceIntro::Reset() {
  // Cleared before DestroyDialog, so that a popup which reports its closing from now on doesn't
  // complete an intro that was reset.
  mPlaying = false;
  mUpdateLoop = nullptr;
  if (m_Animator) {
    m_Animator->SetBool("Playing", false);
    m_Animator->SetBool("DialogActive", false);
  }
  DestroyDialog();
}

void TrackShowcaseRaceIntro::OnCompleted() {
  DestroyDialog();
  ShowRaceCamera(true);
  SetShadowCenter(nullptr);
  if (m_VehicleSwapper) m_VehicleSwapper->ReleaseVehicle(object->Parent());  // the outro shows the vehicle again
  if (mVehicle) mVehicle->object->SetActive(false);
  object->SetActive(false);
}

void TrackShowcaseRaceIntro::TriggerShowcaseComplete() {
  if (mShowcaseCompleteTriggered) return;
  mShowcaseCompleteTriggered = true;
  if (!HasDialog()) Complete();  // otherwise the end of the conversation completes the intro
}
void TrackShowcaseRaceIntro::SkipToEnd() {
  if (m_Animator && !HasDialog()) m_Animator->Play("Complete");  // the animation's last state, which calls TriggerShowcaseComplete
}

// ---- conversation

// Returns the dialogue of the mission, else of the series, else of the race.
static ShowcaseLine ChooseConversation() {
  const UserProgressData& progress = Storage::User().ProgressData();
  if (const engine::Shared<MissionData> mission = progress.currentMission) {
    const Row<DMissionDialogue> start = mission->GetMissionStartDialogue();
    // A mission without a start dialogue means no conversation at all; the series and the race
    // aren't asked.
    if (!start) return {};
    return {.line = {mission, start}, .params = {mission->GetRequiredAmountText()}};
  }
  auto* series = dynamic_cast<DSeriesRace*>(progress.currentRace.Get());
  // Null if the race isn't part of a series or the series has no dialogue set; the race's own
  // conversation is then used.
  const Row<DDialogue> seriesStart = series && series->dialogueSet ? series->dialogueSet->GetStartDialogue() : nullptr;
  if (seriesStart) return {seriesStart};
  return {DRace::GetPreRaceConvoData(progress.currentRace)};
}

void TrackShowcaseRaceIntro::OpenDialog() {
  // Without a popup manager the line stays empty, and the intro runs as one without a
  // conversation.
  const ShowcaseLine conversation = UIPopupManager::IsInstantiated() ? ChooseConversation() : ShowcaseLine();
  if (!conversation.line) return;
  const auto onClosed = [this](Ref<UIPopupBase> closedPopup) {
    if (closedPopup && mPlaying) Complete();
  };
  mDialogPopup = UIPopupManager::Open(UIPopupType::Conversation, conversation, To(this, onClosed));
  if (!mDialogPopup) return;
  // The popup exists from here on even while hidden, so HasDialog is already true when OnPlay
  // passes it to the animator.
  if (m_AnimatorTriggersDialog) mDialogPopup->object->SetActive(false);
  else mDialogPopupDelay = UIPopupManager::DelayPopupShow(mDialogPopup, popupDelay);
}

void TrackShowcaseRaceIntro::TriggerDialogShow() {
  if (!mDialogPopup) return;
  // Ends a delay that is still pending, so that it can't act on the popup once the animation has
  // shown it.
  engine::Kill(std::exchange(mDialogPopupDelay, nullptr));
  mDialogPopup->object->SetActive(true);
}
void TrackShowcaseRaceIntro::DestroyDialog() {
  engine::Kill(std::exchange(mDialogPopupDelay, nullptr));
  // The member is emptied before the popup is destroyed, so HasDialog is already false during the
  // destruction, and a second call finds nothing to destroy.
  const auto popup = std::exchange(mDialogPopup, nullptr);
  if (popup) popup->object->Destroy();
}

}  // namespace KovraEngine
