#include "ui/hud/GameHUDModule.h"
#include "engine/core/Register.h"
#include "engine/storage/Resources.h"
#include "game/boot/DQuality.h"
#include "game/data/sheets/ui/Copy/Game.h"
#include "game/data/sheets/ui/Copy/Setup.h"
#include "game/meta/events/ChallengeInfo.h"
#include "game/profile/UserData.h"
#include "game/profile/UserProgressData.h"
#include "game/profile/UserSettingsData.h"
#include "game/race/cinematics/CinematicCutscene.h"
#include "game/race/session/CarManager.h"
#include "game/race/session/GameEngine.h"
#include "game/race/session/LevelGoalCheck.h"
#include "game/vehicle/physics/DriftCar.h"
#include "toolkit/framework/ResponsiveOrientationTrigger.h"
#include "toolkit/framework/UIPopupManager.h"
#include "ui/hud/HUDHeader.h"
#include "ui/hud/HUDLessons.h"
#include "ui/hud/HUDPrompt.h"
#include "ui/hud/HUDStatisticsManager.h"
#include "ui/hud/HUDSteeringIndicator.h"
#include "ui/hud/InstaRespawnButton.h"
#include "ui/hud/gauges/HUDBoostBar.h"
#include "ui/hud/gauges/HUDCashBonusDevice.h"
#include "ui/hud/gauges/HUDDistance.h"
#include "ui/hud/gauges/HUDFuryMode.h"
#include "ui/hud/gauges/HUDGoalCounters.h"
#include "ui/hud/gauges/HUDLensDirt.h"
#include "ui/hud/gauges/HUDProgressCounter.h"
#include "ui/hud/gauges/HUDRacePosition.h"
#include "ui/hud/gauges/HUDRankList.h"
#include "ui/hud/gauges/HUDScoreTarget.h"
#include "ui/hud/gauges/HUDSpeedo.h"
#include "ui/hud/gauges/HUDTakedownAnimation.h"
#include "ui/hud/gauges/HUDTakedownInfo.h"
#include "ui/hud/gauges/HUDTakedownScore.h"
#include "ui/hud/gauges/HUDTimer.h"
#include "ui/hud/gauges/UITacho.h"
#include "ui/hud/gauges/UITrackMap.h"
#include "ui/hud/markers/HUDFloatingInfoManager.h"

using namespace engine;
using KovraEngine::CinematicCutscene;

namespace UI {

REGISTER(GameHUDModule);

void GameHUDModule::ShakeSettings::Declare(Declaration& d) {
  FIELD(Duration);
  FIELD(StrengthMultiplier);
  FIELD(MaxStrength);
  FIELD(Vibrato);
  FIELD(Randomness);
}

void GameHUDModule::CinematicOverlays::Declare(Declaration& d) { FIELD(TapToDrop); }

void GameHUDModule::ResumeCountdownOverlay::Declare(Declaration& d) {
  FIELD(Overlay);
  FIELD(CountdownText);
}

void GameHUDModule::Declare(Declaration& d) {
  UIModule::Declare(d);
  FIELD(m_Header);
  FIELD(m_ScreenContainer);
  FIELD(m_OverlaysContainer);
  FIELD(m_LeftGroup);
  FIELD(m_LeftLowerContainer);
  FIELD(m_LeftLowerPositionHigh);
  FIELD(m_LeftLowerPositionLow);
  FIELD(m_MinimapRightPosition);
  FIELD(m_StatisticsLeftPosition);
  FIELD(m_Speedo);
  FIELD(m_BoostBar);
  FIELD(m_Tacho);
  FIELD(m_TrackMap);
  FIELD(m_TimerMajor);
  FIELD(m_TimerMinor);
  FIELD(m_PBTimer);
  FIELD(m_RacePosition);
  FIELD(m_RankList);
  FIELD(m_DistanceScore);
  FIELD(m_ProgressMajor);
  FIELD(m_ProgressMinor);
  FIELD(m_AirtimeCounter);
  FIELD(m_FloatingInfoManager);
  FIELD(m_TakedownCounter);
  FIELD(m_TakedownScore);
  FIELD(m_TakedownInfo);
  FIELD(m_TakedownAnimation);
  FIELD(m_FuryMode);
  FIELD(m_DestructionCounter);
  FIELD(m_CashBonus);
  FIELD(m_Statistics);
  FIELD(m_SteeringIndicator);
  FIELD(m_DistanceMajor);
  FIELD(m_ScoreTarget);
  FIELD(m_InstaRespawnButton);
  FIELD(m_PauseButton);
  FIELD(m_PromptWarning);
  FIELD(m_PromptObjective);
  FIELD(m_ObjectiveCaption);
  FIELD(m_ResumeCountdown);
  FIELD(m_CinematicOverlays);
  FIELD(m_ShakeSettings);
  FIELD(m_MissionObjectivePromptDuration);
  CALL(OnInstaRespawnPressed);
}

// ---- visibility and event subscriptions

void GameHUDModule::AtCreation() {
  UIModule::AtCreation();
  mLessons = object->Get<HUDLessons>();
  GameEvents::EngineStateChanged.Add<&GameHUDModule::OnEngineStateChanged>(this);
}

void GameHUDModule::AtDestruction() {
  ShakeStop();
  Kill(mMessagePromptHideDelay);
  Kill(mTakedownDelay);
  Kill(mFadeTween);
  UIModule::AtDestruction();
}

void GameHUDModule::AtEnable() {
  GameEvents::EngineHUDEventTriggered.Add<&GameHUDModule::OnHudEventReceived>(this);
  ResponsiveOrientationTrigger::OnChanged.Add<&GameHUDModule::TriggerResponse>(this);
  CinematicCutscene::CinematicOverlayRequest.Add<&GameHUDModule::OnCinematicOverlayOpen>(this);
  CinematicCutscene::CloseCinematicOverlays.Add<&GameHUDModule::OnCinematicOverlayClose>(this);
}

void GameHUDModule::AtDisable() {
  GameEvents::EngineHUDEventTriggered.Remove<&GameHUDModule::OnHudEventReceived>(this);
  ResponsiveOrientationTrigger::OnChanged.Remove<&GameHUDModule::TriggerResponse>(this);
  CinematicCutscene::CinematicOverlayRequest.Remove<&GameHUDModule::OnCinematicOverlayOpen>(this);
  CinematicCutscene::CloseCinematicOverlays.Remove<&GameHUDModule::OnCinematicOverlayClose>(this);
}

void GameHUDModule::SetVisible(bool visible, Transition) {
  object->SetActive(visible);
  // OnRaceEnded disables the canvas, and a restarted race uses the same HUD.
  if (const Ref<Canvas> canvas = object->Get<Canvas>()) canvas->SetEnabled(true);
}

void GameHUDModule::FadeTo(float alpha, float delay, Callback<> onComplete) {
  Kill(mFadeTween);
  mFadeTween = Tween::Fade(CanvasGroup(), alpha, .2f)->SetDelay(delay)->SetUnscaled()->OnComplete(std::move(onComplete));
}

void GameHUDModule::FadeInFromClear(float delay, Callback<> onComplete) {
  CanvasGroup()->SetAlpha(0);
  FadeIn(delay, std::move(onComplete));
}

// ---- data sources of widgets

float GameHUDModule::GameTimeRemainingProvider() { return GameEngine::IsInstantiated() ? GameEngine::Instance()->TimeLeft() : 0; }
float GameHUDModule::GameTimeElapsedProvider() { return GameEngine::IsInstantiated() ? GameEngine::Instance()->TimeElapsed() : 0; }

float GameHUDModule::GameProgressProvider() {
  return GameEngine::IsInstantiated() ? GameEngine::Instance()->GetPlayerProgress() : 0;
}

// Returns the time that is left to survive, or the time so far if the race has no limit.
float GameHUDModule::GameTimeSurvivalProvider() {
  const float elapsed = GameTimeElapsedProvider();
  const float needed = LevelGoalCheck::SurvivalTime();
  const bool hasLimit = needed > 0 && needed != std::numeric_limits<float>::max();
  return hasLimit ? std::max(0.f, needed - elapsed) : elapsed;
}

// PB: personal best
float GameHUDModule::GameTimeChallengePBProvider() const { return mCurrentChallenge ? float(mCurrentChallenge->Score()) : 0; }

bool GameHUDModule::SteeringIndicatorEnabled() {
  return UserSettingsData::SteerControls() != UserSettingsData::Steering::Tap && UserSettingsData::SteeringIndicator();
}

// ---- set-up

using Widgets = std::initializer_list<Ref<Component>>;

static void SwitchOn(const Widgets& widgets) {
  for (auto& widget : widgets) widget->object->SetActive(true);
}
static void SwitchOff(const Widgets& widgets) {
  for (auto& widget : widgets) widget->object->SetActive(false);
}

// Shows a widget that reads the race's values by itself. Widgets that follow a car are bound to the car instead.
template <class T> static void ShowAndInitialize(Ref<T> widget) {
  SwitchOn({widget});
  widget->SetEnabled(true);
  widget->Initialize();
}

template <class T> static void UnbindAndHide(Ref<T> gauge) {
  gauge->Unbind();
  SwitchOff({gauge});
}

// Switches off everything that only some races or moments need.
void GameHUDModule::ResetAll() {
  m_FloatingInfoManager->RemoveAll();
  UnbindAndHide(m_Tacho);
  UnbindAndHide(m_Speedo);
  UnbindAndHide(m_BoostBar);
  UnbindAndHide(m_FuryMode);
  SwitchOff({m_Header, m_LeftGroup, m_ScreenContainer, m_TrackMap, m_ScoreTarget, m_DistanceMajor, m_ProgressMajor, m_ProgressMinor,
      m_TakedownScore, m_DistanceScore, m_TimerMajor, m_TimerMinor, m_PBTimer, m_PauseButton, m_RankList, m_CashBonus,
      m_TakedownInfo, m_Statistics, m_PromptWarning, m_PromptObjective, m_TakedownAnimation, m_InstaRespawnButton,
      m_SteeringIndicator, m_RacePosition, m_AirtimeCounter, m_DestructionCounter, m_TakedownCounter, m_ResumeCountdown.Overlay});
  SwitchOn({m_OverlaysContainer});
  mLessons->HideAll();
}

void GameHUDModule::Initialize() {
  ResetAll();
  const UserProgressData& progress = Storage::User().ProgressData();
  const Car car = GameEngine::PlayerCar();
  mCurrentRace = progress.currentRace;
  mCurrentChallenge = progress.GetChallengeInfo(progress.currentGameMode);
  CanvasGroup()->SetAlpha(0);  // the HUD stays invisible until the intro is over

  // Needed in every race; SetupForMode adds the others
  SwitchOn({m_Header, m_LeftGroup, m_ScreenContainer, m_PauseButton, m_Statistics, m_CashBonus, m_PromptWarning, m_PromptObjective,
      m_Speedo, m_TrackMap, m_BoostBar});
  m_Speedo->Bind(car);
  m_TrackMap->Bind(car);
  m_BoostBar->Bind(car);
  m_SteeringIndicator->Initialize(car);
  m_SteeringIndicator->object->SetActive(SteeringIndicatorEnabled());
  SetupRankList();
  PlaceMap();
  InitializeMinimapPosition();
  if (mCurrentRace) SetupForMode();
  mLessons->BeginRace(mCurrentRace);
}

// Chooses one of the template's two positions for the map. The higher one may use the place of the rank list.
void GameHUDModule::PlaceMap() {
  const bool isFirstRace = mCurrentRace && mCurrentRace->IsFirstTutorialRace();
  const bool isLow = m_RankList->object->IsSwitchedOn() || isFirstRace;
  m_LeftLowerContainer->SetAnchoredPosition((isLow ? m_LeftLowerPositionLow : m_LeftLowerPositionHigh)->AnchoredPosition());
}

void GameHUDModule::ShowTimer(Ref<HUDTimer> timer, std::function<float()> source, float warningValue) {
  ShowAndInitialize(timer);
  timer->ValueProvider = std::move(source);
  timer->SetWarningValue(warningValue);
}

void GameHUDModule::ShowProgress(Ref<HUDProgressCounter> counter, const std::string& label) {
  ShowAndInitialize(counter);
  counter->ValueProvider = GameProgressProvider;
  if (!label.empty()) counter->SetLabelCopy(label);
}

void GameHUDModule::SetupForMode() {
  const DRace& race = *mCurrentRace;
  if (race.IsFirstTutorialRace()) {
    SwitchOff({m_Speedo});
    ShowProgress(m_ProgressMajor, UICopy::Game_Screen_Progress()->copy());
    m_ProgressMajor->AddOffset();
  } else if (race.IsModeEndlessTakedown()) {
    ShowTimer(m_TimerMajor, GameTimeRemainingProvider, HUDTimer::LowTime);
    ShowAndInitialize(m_TakedownScore);
    SwitchOn({m_FuryMode, m_TakedownAnimation, m_TakedownInfo});
    m_FuryMode->Bind(GameEngine::Instance());
    m_TakedownInfo->SetAutoPlay(false);  // ShowTakedownPoints plays it
  } else if (race.IsModeEndlessDistance()) {
    ShowTimer(m_TimerMajor, GameTimeRemainingProvider, HUDTimer::LowTime);
    ShowAndInitialize(m_DistanceScore);
  } else if (race.IsModeTakedown()) {
    ShowAndInitialize(m_TakedownCounter);
    ShowTimer(m_TimerMinor, GameTimeRemainingProvider, HUDTimer::LowTime);
    SwitchOn({m_TakedownAnimation});
  } else if (race.IsModeAirtime() || race.IsModeAIRace() || race.IsModeGhostRace()) {
    if (race.IsModeAirtime()) ShowAndInitialize(m_AirtimeCounter);
    else ShowAndInitialize(m_RacePosition);
    ShowTimer(m_TimerMinor, GameTimeElapsedProvider);
    ShowProgress(m_ProgressMinor);
  } else if (race.IsModeDestruction()) {
    ShowAndInitialize(m_DestructionCounter);
    ShowTimer(m_TimerMinor, GameTimeElapsedProvider);
  } else if (race.IsModeSurvival()) {
    // The large counter has the name of the mode as its label.
    ShowProgress(m_ProgressMajor, UICopy::Setup_Ladder_RaceModes()->Item(int(DRace::eRaceMode::Survival)));
    ShowProgress(m_ProgressMinor);
    if (race.IsModeSurvivalWithTimer()) ShowTimer(m_TimerMinor, GameTimeRemainingProvider, HUDTimer::LowTime);
    else ShowTimer(m_TimerMinor, GameTimeSurvivalProvider);
  } else if (race.IsModeTimeTrial()) {
    ShowTimer(m_TimerMajor, GameTimeRemainingProvider, HUDTimer::LowTime);
    const bool hasPersonalBest = GameTimeChallengePBProvider() > 0;
    if (hasPersonalBest) ShowTimer(m_PBTimer, [this] { return GameTimeChallengePBProvider(); });
    ShowProgress(m_ProgressMinor);
  }
}

bool GameHUDModule::ShouldShowRankList() const {
  if (!mCurrentRace) return false;
  const DRace& race = *mCurrentRace;
  if (race.IsFirstTutorialRace() || race.IsModeAnyTakedown() || race.IsModeSurvival() || race.IsModeAirtime()) return false;
  if (race.IsModeTimeTrial() && !race.HasOpponents()) return false;
  if (race.gameMode && race.gameMode->GameMode() == eGameMode::ChainEvent) return false;
  return GameEngine::IsInstantiated() && GameEngine::Instance()->CarManager() &&
      GameEngine::Instance()->CarManager()->HowManyCars() > 0;
}

void GameHUDModule::SetupRankList() {
  const bool isShown = ShouldShowRankList();
  m_RankList->object->SetActive(isShown);
  m_RacePosition->FollowRankList(isShown ? m_RankList : nullptr);
  if (!isShown) return;
  const Row<DGameMode> mode = Storage::User().ProgressData().currentGameMode;
  const bool isChallenge = mode && mode->GameMode() == eGameMode::Challenge;
  if (!mCurrentRace->IsModeEndless()) m_RankList->SetupRace(GameEngine::Instance()->CarManager()->GetAllCarsNonAlloc());
  else if (isChallenge) m_RankList->SetupDaily();
}

// Moves the map to the right if the player has chosen that. Never moves it back, since the next race creates a new HUD with the map
// at the left.
void GameHUDModule::InitializeMinimapPosition() {
  if (!UserSettingsData::MinimapPositionInverted()) return;
  m_LeftLowerContainer->SetLocalPosition(m_MinimapRightPosition->LocalPosition());
  m_Statistics->object->Transform()->SetLocalPosition(m_StatisticsLeftPosition->LocalPosition());
  m_TrackMap->SetupInvertedPosition();
}

// Called after a rotation of the device.
void GameHUDModule::TriggerResponse(bool) {
  mLessons->PlacePopup();
  InitializeMinimapPosition();
}

// ---- race states

void GameHUDModule::OnEngineStateChanged(const EngineStateEvent& event) {
  switch (event.newState) {
    case ENGINESTATE::running:
      if (event.oldState == ENGINESTATE::paused) {
        mLessons->OnClosingPauseMenuAfterTroubleDriving();
        InitializeMinimapPosition();  // the player may have inverted the layout during the pause
      }
      break;
    case ENGINESTATE::paused:
      m_PauseButton->object->SetParent(m_LeftGroup->object);  // the driving-trouble hint may have lifted it above the popups
      break;
    case ENGINESTATE::closed: OnGameEngineShutdown(); break;
    case ENGINESTATE::reload:
      m_FloatingInfoManager->RemoveAll();  // the cars of these panels no longer exist
      CanvasGroup()->SetAlpha(0);          // the HUD stays invisible until the intro is over
      mLessons->RestartRace();
      break;
    case ENGINESTATE::starting:
      CreateLensDirt();
      mPauseGuard = GameEngine::Instance()->RegisterPauseGuard([this] { return !mLessons->IsLessonPending(); });
      break;
    case ENGINESTATE::outOfBounds:
      m_PromptWarning->Hide(Transition::Instant);
      m_InstaRespawnButton->HideImmediately();
      break;
    default: break;
  }
}

void GameHUDModule::OnGameEngineShutdown() {
  DestroyLensDirt();
  StopRoutines();
}

void GameHUDModule::OnRaceIntroComplete() {
  SwitchOn({m_LeftGroup, m_ScreenContainer});
  CreateAllCarFloatingInfo();
  SetupRankList();
  FadeInFromClear();
}

void GameHUDModule::CreateAllCarFloatingInfo() {
  m_FloatingInfoManager->RemoveAll();
  if (!GameEngine::IsInstantiated()) return;
  for (const Car& car : GameEngine::Instance()->CarManager()->GetAllCarsNonAlloc()) CreateCarFloatingInfoIfRequired(car);
}

void GameHUDModule::CreateCarFloatingInfoIfRequired(Car car) {
  // mCurrentRace isn't used here, since the first cars appear before Initialize sets it.
  if (car) m_FloatingInfoManager->Add(Storage::User().ProgressData().currentRace, car);
}

void GameHUDModule::CreateLensDirt() {
  if (mLensDirt || !UserSettingsData::Quality()->lensDirt) return;
  const Ref<HUDLensDirt> lensDirtTemplate = Resources::Load<HUDLensDirt>("LensDirt/LensDirt");
  if (!lensDirtTemplate) return;
  mLensDirt = lensDirtTemplate->object->Copy(object)->Get<HUDLensDirt>();
  mLensDirt->object->SetAsFirstSibling();
}

void GameHUDModule::DestroyLensDirt() {
  if (const Ref<HUDLensDirt> lensDirt = std::exchange(mLensDirt, nullptr)) lensDirt->object->Destroy();
}

void GameHUDModule::OnInstaRespawnPressed() {
  const Car player = GameEngine::PlayerCar();
  if (!player) return LogError("GameHUDModule::OnInstaRespawnPressed::CarManager/PlayerCar is null");
  // A car that is out of bounds is already being respawned.
  if (GameEngine::Instance()->EngineState() == ENGINESTATE::running) player->Respawn({.enableCameraSequence = true});
}

// ---- not called by the game yet

void GameHUDModule::FadeInBoostBar() {
  SwitchOn({m_BoostBar});
  if (const auto group = m_BoostBar->object->Get<engine::CanvasGroup>()) group->SetAlpha(1);
}

void GameHUDModule::OnHideInstaRespawnButton(Transition transition) {
  if (transition == Transition::Instant) m_InstaRespawnButton->HideImmediately();
  else m_InstaRespawnButton->FadeOut();
}

void GameHUDModule::OnSensitivityChanged(float amount) { UserSettingsData::SetControlSensitivty(amount); }

void GameHUDModule::MovePopupsToBack() {
  if (const Ref<UIPopupManager> popups = UIPopupManager::InstanceOrDefault()) popups->ForcePopupsToBack();
}

}  // namespace UI
