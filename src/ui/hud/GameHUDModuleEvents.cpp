#include "engine/core/Text.h"
#include "game/data/sheets/ui/Copy/Race.h"
#include "game/profile/UserData.h"
#include "game/profile/UserProgressData.h"
#include "game/race/cinematics/CinematicCutscene.h"
#include "game/race/cinematics/TakedownSequenceSelector.h"
#include "game/race/session/GameEngine.h"
#include "game/race/session/LevelGoalCheck.h"
#include "game/race/takedowns/FuryMode.h"
#include "game/race/takedowns/TakedownEvent.h"
#include "game/race/takedowns/TakedownOpponentData.h"
#include "game/vehicle/physics/DriftCar.h"
#include "toolkit/framework/UIPopupManager.h"
#include "ui/hud/GameHUDModule.h"
#include "ui/hud/HUDLessons.h"
#include "ui/hud/HUDPrompt.h"
#include "ui/hud/HUDSteeringIndicator.h"
#include "ui/hud/InstaRespawnButton.h"
#include "ui/hud/RaceExtenderPopup.h"
#include "ui/hud/gauges/HUDCashBonusDevice.h"
#include "ui/hud/gauges/HUDFuryMode.h"
#include "ui/hud/gauges/HUDRankList.h"
#include "ui/hud/gauges/HUDTakedownAnimation.h"
#include "ui/hud/gauges/HUDTakedownInfo.h"
#include "ui/hud/gauges/HUDTakedownScore.h"
#include "ui/hud/gauges/UITacho.h"
#include "ui/hud/markers/HUDFloatingInfoManager.h"
#include "ui/hud/markers/HUDFloatingInfoPlayer.h"

using namespace engine;
using KovraEngine::Gameplay::EndlessTakedown::FuryMode;

namespace UI {

// Contents of the two prompts, as named in GameScreen.json
static constexpr const char* carTooDamagedWarning = "CarTooDamaged";
static constexpr const char* timeUpWarning = "TimeUp";
static constexpr const char* wrongWayWarning = "WrongWay";
static constexpr const char* objectiveOrMessage = "Objective";

void GameHUDModule::OnHudEventReceived(const EngineHUDEvent& ev) {
  using enum HUD_EVENT_TYPE;
  mLessons->OnHudEvent(ev);
  switch (ev.eventType) {
    case wonLevel:
    case lostLevel: OnRaceEnded(ev.eventType == wonLevel); break;
    case showMissionBrief: ShowMissionObjectivePrompt(ev.eventParam); break;
    case wrongWay: OnWrongWayStarted(); break;
    case respawn:
    case wrongWayCorrected: m_PromptWarning->Hide(Transition::Animated); break;
    case sequenceEnded: OnScriptedSequenceEnded(ev); break;
    case raceExtenderShown: OnRaceExtenderRequest(); break;
    case raceExtenderClosed:
    case closePopups: UIPopupManager::CloseAllActivePopups(); break;
    case racerSpawned: OnOpponentSpawned(ev); break;
    case racerDespawned: m_FloatingInfoManager->Remove(std::any_cast<Car>(ev.eventObject)); break;
    case resumeCountdown: ShowResumeCountdown(ev); break;
    case resumeCountdownEnd: HideResumeCountdown(); break;
    case beginCinematic: FadeOut(); break;
    case endCinematic: FadeIn(); break;
    case uiShake: Shake(ev.eventParam); break;
    case raceTachoStart: OnRaceTachoStart(ev); break;
    case takedownEvent: OnTakedown(std::any_cast<const TakedownEvent&>(ev.eventObject)); break;
    case playerHealthGain: ShowPlayerHealthGain(ev.eventParam); break;
    case bonusCashAwarded: ShowCashBonus(int(ev.eventParam)); break;
    case showManualRespawnButton:
      m_InstaRespawnButton->FadeIn();
      m_InstaRespawnButton->StartAnimation();
      break;
    case hideManualRespawnButton: m_InstaRespawnButton->FadeOut(); break;
    case hide_ui: SetVisible(false, Transition::Animated); break;
    default: break;
  }
}

// ---- end of the race

void GameHUDModule::OnRaceEnded(bool didWin) {
  if (!didWin && mCurrentRace && !GameEngine::Instance()->DidPlayerCrashAndLose()) {
    const DRace& race = *mCurrentRace;
    const bool isTimeTrial = race.IsModeTimeTrial() && !race.IsModeAirtime();  // airtime races may have a time limit, too
    const bool isTimed = race.IsModeEndlessDistance() || race.IsModeEndlessTakedown() || isTimeTrial;
    const ENUM_FailReason failReason = LevelGoalCheck::FailReason();  // none if the player quit
    if (failReason == ENUM_FailReason::tooMuchDamage) ShowFinalWarning(carTooDamagedWarning);
    else if (failReason == ENUM_FailReason::outOftime && isTimed) ShowFinalWarning(timeUpWarning);
  }
  mLessons->DestroyCachedPopups();
  m_FloatingInfoManager->RemoveAll();
  m_RankList->UpdateListItemRankings();  // shows the final positions without the usual delay
  FadeOut(/*delay=*/0, To(this, [this] { object->Get<Canvas>()->SetEnabled(false); }));
}

// Moves the warning out of the HUD, which is fading out, so that it stays visible.
void GameHUDModule::ShowFinalWarning(const char* content) {
  m_PromptWarning->SetContent(content)->Show();
  m_PromptWarning->object->SetParent(object->Parent());
  m_PromptWarning->HideDelayed(2);
}

void GameHUDModule::OnWrongWayStarted() {
  if (GameEngine::Instance()->EngineState() == ENGINESTATE::running) m_PromptWarning->SetContent(wrongWayWarning)->Show();
}

// ---- objectives and messages

void GameHUDModule::ShowMissionObjectivePrompt(float delay) {
  const std::string objective = mCurrentRace ? DRace::GetRaceObjectiveText(mCurrentRace) : "";
  if (objective.empty()) return;
  mOnMessageClosed = nullptr;  // this objective replaces an earlier one
  // Rank list, map and pause button are hidden meanwhile, so that the player reads the objective.
  Tween::KillAll(m_LeftGroup);
  m_LeftGroup->SetAlpha(0);
  delay = std::max(delay, 0.f);
  const auto onClosed = To<&GameHUDModule::OnMissionObjectivePromptClosed>(this);
  m_ObjectiveCaption->SetActive(true);
  if (mCurrentRace->IsTrainingRace()) mLessons->ShowPopupPrompt(delay, m_MissionObjectivePromptDuration, objective, onClosed);
  else ShowMessagePrompt(delay, objective, onClosed);
}

void GameHUDModule::ShowMessagePrompt(float delay, const std::string& message, Callback<> onComplete) {
  if (message.empty()) return;
  ++mMessageCount;
  Kill(mMessagePromptHideDelay);
  std::exchange(mOnMessageClosed, onComplete)();  // an earlier message ends here
  m_PromptObjective->object->SetActive(true);
  m_PromptObjective->SetContent(objectiveOrMessage);
  if (const Ref<TextLabel> text = m_PromptObjective->GetContentInChildren<TextLabel>()) text->SetText(message);
  m_TakedownAnimation->Hide();  // only one text is shown at a time
  m_PromptObjective->Show(delay);
  const Callback<> hide(this, [this] {
    m_PromptObjective->Hide(Transition::Animated);
    std::exchange(mOnMessageClosed, nullptr)();
  });
  mMessagePromptHideDelay = Tween::Delay(delay + m_MissionObjectivePromptDuration, hide)->SetUnscaled();
}

static void FadeFromClear(Ref<CanvasGroup> group) {
  Tween::KillAll(group);
  group->SetAlpha(0);
  Tween::Fade(group, 1, .25f)->SetEase(Ease::Linear)->SetUnscaled();
}

void GameHUDModule::OnMissionObjectivePromptClosed() {
  FadeFromClear(m_LeftGroup);
  if (!mCurrentRace || !mCurrentRace->IsModeEndlessTakedown()) return;
  m_FuryMode->object->SetActive(true);
  if (const auto group = m_FuryMode->object->Get<engine::CanvasGroup>()) FadeFromClear(group);
}

void GameHUDModule::OnScriptedSequenceEnded(const EngineHUDEvent& ev) {
  mLessons->CompleteOpenLesson();
  if (EqualIgnoringCase(ev.eventMessage, "introDone")) OnRaceIntroComplete();
}

// ---- continuing after a wreck

void GameHUDModule::OnRaceExtenderRequest() {
  if (GameEngine::Instance()->EngineState() != ENGINESTATE::playerDied) return;  // the track tester repairs wrecks by itself
  if (Storage::User().ProgressData().IsPastRoundGracePeriod()) return GameEngine::Instance()->RaceExtenderUnavailable();
  m_InstaRespawnButton->HideImmediately();
  m_PromptObjective->Hide(Transition::Instant);
  m_PromptWarning->Hide(Transition::Instant);
  mLessons->CloseHints();  // an open hint would stop the offer's countdown
  HideResumeCountdown();
  ShakeStop();
  RaceExtenderPopup::ShowRaceExtenderPopup(To<&GameHUDModule::OnRaceExtenderCallback>(this));
}

void GameHUDModule::OnRaceExtenderCallback(Ref<UIPopupBase> popup) {
  const Ref<GameEngine> controller = GameEngine::InstanceOrDefault();
  if (!controller) return;
  const auto offer = popup.As<RaceExtenderPopup>();
  if (!offer || !offer->hasExtended()) return controller->RaceExtenderReject();
  if (mCurrentRace) ++mCurrentRace->raceExtensions;
  controller->RaceExtenderAccept(offer->healthRecoveryPercent());
}

// ---- countdown before the race resumes

void GameHUDModule::ShowResumeCountdown(const EngineHUDEvent& ev) {
  m_SteeringIndicator->SetLock(true);
  m_SteeringIndicator->ResetIndicator();
  m_ResumeCountdown.Overlay->object->SetActive(true);
  m_ResumeCountdown.CountdownText->SetText(std::to_string(int(std::ceil(ev.eventParam))));
}

void GameHUDModule::HideResumeCountdown() {
  m_SteeringIndicator->SetLock(false);
  m_ResumeCountdown.Overlay->object->SetActive(false);
}

// ---- cinematics

void GameHUDModule::OnCinematicOverlayOpen(KovraEngine::cinematicOverlayRequestType requestType) {
  if (requestType != KovraEngine::cinematicOverlayRequestType::tapToDrop) return;
  if (!mCurrentOverlay) {
    // Placed outside the HUD, which is still transparent.
    mCurrentOverlay = m_CinematicOverlays.TapToDrop->object->Copy(object->Parent())->Get<engine::RectTransform>();
    mCurrentOverlay->SetLocalScale(1);
    mCurrentOverlay->Stretch();
  }
  mCurrentOverlay->object->SetActive(true);
}

void GameHUDModule::OnCinematicOverlayClose(float delay) {
  const Callback<> close(this, [this] {
    if (const auto overlay = std::exchange(mCurrentOverlay, nullptr)) overlay->object->Destroy();
  });
  Tween::Delay(delay, close)->SetTarget(this)->SetUnscaled();  // SetTarget: the delay ends if the HUD is destroyed
}

void GameHUDModule::OnRaceTachoStart(const EngineHUDEvent& ev) {
  m_Tacho->object->SetParent(object->Parent());  // placed outside the HUD, which is still transparent
  m_Tacho->object->SetActive(true);
  m_Tacho->Bind(std::any_cast<Shared<KovraEngine::ITachoDataProvider>>(ev.eventObject));
}

// ---- shaking

// Of several shakes at the same moment, only the last shake is played. Later shakes replace a running shake only if they are at
// least as strong.
void GameHUDModule::Shake(float amplitude) {
  constexpr float sameMoment = .1f;  // share of a shake's duration
  const float strength = Clamp(m_ShakeSettings.StrengthMultiplier * amplitude, 1.f, m_ShakeSettings.MaxStrength);
  const bool isEarlierShakeRunning = mShakeTween && mShakeTween->IsPlaying() && mShakeTween->ElapsedFraction() > sameMoment;
  if (isEarlierShakeRunning && mCurrentShakeStrength > strength) return;
  ShakeStop();
  const Ref<engine::RectTransform> rect = RectTransform();
  if (Tween::IsTweening(rect)) return;  // a shake would restore a position from the middle of that movement
  mCurrentShakeStrength = strength;
  mShakeTween = Tween::ShakePosition(rect, Vector3(strength, strength, 0), m_ShakeSettings.Duration,
      {.vibrato = m_ShakeSettings.Vibrato, .randomness = m_ShakeSettings.Randomness})
                    ->SetUnscaled();
}

void GameHUDModule::ShakeStop() {
  if (mShakeTween) {  // returns the HUD to its position
    mShakeTween->Rewind();
    mShakeTween->Kill();
  }
  mCurrentShakeStrength = 0;
}

// ---- rewards for driving well

// Returns the running sequence that shows a wreck, or null. The last takedown ends the race, so no sequence shows it.
static Ref<KovraEngine::ScriptedSequence> TakedownSequence() {
  const Ref<GameEngine> controller = GameEngine::Instance();
  const auto selector = controller->EngineState() == ENGINESTATE::running ? controller->TakedownSequences() : nullptr;
  return selector ? selector->ActiveSequence() : nullptr;
}

// Announces a takedown at once, or at the end of the scripted sequence that shows the wreck. While the camera is at the wreck, the
// HUD is hidden.
void GameHUDModule::OnTakedown(const TakedownEvent& ev) {
  mLessons->CloseHints();  // a sequence may begin, and hints cover the place of the takedown banner and the fury title
  Shake(10);
  Kill(mTakedownDelay);
  const Ref<KovraEngine::ScriptedSequence> sequence = TakedownSequence();
  const float timeLeft = sequence ? sequence->sequenceDuration - sequence->CurrentTime() : 0;
  const bool isCameraAtWreck = sequence && sequence->cameraPositionOffsetCurve;  // only such sequences move the camera
  if (isCameraAtWreck) FadeInFromClear(/*delay=*/timeLeft);
  if (timeLeft <= 0) return AnnounceTakedown(ev);

  const Callback<> announce(this, [this, ev, messageCount = mMessageCount] {
    const bool hasNewMessage = mMessageCount != messageCount;  // the takedown banner would replace a newer message
    if (hasNewMessage) ShowTakedownPoints(ev);
    else AnnounceTakedown(ev);
  });
  mTakedownDelay = Tween::Delay(timeLeft, announce)->SetUnscaled();
}

void GameHUDModule::AnnounceTakedown(const TakedownEvent& ev) {
  ShowTakedownBanner();
  ShowTakedownPoints(ev);
}

void GameHUDModule::ShowTakedownBanner() {
  if (mLessons->IsPopupPromptOpen() || !m_TakedownAnimation->object->IsSwitchedOn()) return;
  const Car player = GameEngine::PlayerCar();
  const Ref<FuryMode> furyMode = player ? player->object->Get<FuryMode>() : nullptr;
  constexpr float poolPerTakedown = 1;  // a takedown adds up to 1 to fury mode's pool, which is full at PoolMax
  const bool isFuryStarting = furyMode && furyMode->State().Pool() >= furyMode->State().PoolMax() - poolPerTakedown;
  if (isFuryStarting) return;  // the start of fury mode has an animation of its own
  m_TakedownAnimation->Play();
  m_PromptObjective->Hide(Transition::Instant);
}

void GameHUDModule::ShowTakedownPoints(const TakedownEvent& ev) {
  if (!m_TakedownInfo->object->IsSwitchedOn()) return;
  // The takedown count is normally updated when the points have flown to the score. Without points, it is updated at once.
  if (ev.BasePoints <= 0) m_TakedownScore->UpdateCount(LevelGoalCheck::NumTakedowns());
  const auto updateScore = To<&HUDTakedownScore::TriggerScoreUpdate>(m_TakedownScore.Get());
  m_TakedownInfo->Play(ev, m_TakedownScore->ScoreRectTransform(), updateScore);
}

void GameHUDModule::ShowPlayerHealthGain(float gain) {
  if (const auto info = m_FloatingInfoManager->PlayerInfo()) info->ShowHealthGain(gain);
}

void GameHUDModule::ShowCashBonus(int amount) {
  const bool showsCash = mCurrentRace && !mCurrentRace->IsModeEndlessTakedown();
  if (showsCash) m_CashBonus->Play(amount);
}

// Returns the announcement of a special target, or null for an ordinary target.
static Row<DCopy> WarningAbout(TakedownTargetType type) {
  if (type == TakedownTargetType::Special) return UICopy::Race_Takedown_Armour();
  if (type == TakedownTargetType::Boss) return UICopy::Race_Takedown_Boss();
  return nullptr;
}

void GameHUDModule::OnOpponentSpawned(const EngineHUDEvent& ev) {
  const Car car = std::any_cast<Car>(ev.eventObject);
  CreateCarFloatingInfoIfRequired(car);
  if (!GameEngine::IsInstantiated() || !GameEngine::Instance()->IsEndlessTakedownMode()) return;
  const auto target = car ? car->object->Get<KovraEngine::TakedownOpponentData>() : nullptr;
  const Row<DCopy> warning = target ? WarningAbout(target->TargetType) : nullptr;
  if (!warning) return;
  m_ObjectiveCaption->SetActive(false);
  ShowMessagePrompt(/*delay=*/0, warning->copy());
}

}  // namespace UI
