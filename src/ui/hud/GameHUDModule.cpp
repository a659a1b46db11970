/*
 * Sets up the HUD of a race: it shows the widgets that the race's mode needs and gives them their
 * values. Initialize hides what an earlier race left, switches on what the modes share, and then
 * adds the rank list, the place of the map and the widgets of the mode, where later steps read or
 * overwrite the results of earlier ones. Some widgets are bound to the player's car or to the
 * engine, while timers and progress counters call provider functions. The race and challenge that
 * Initialize stores steer these choices, and a change of orientation repeats part of the layout.
 */
#include "ui/hud/GameHUDModule.h"
#include "engine/core/Register.h"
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

// The nested groups declare their own fields; GameHUDModule::Declare then lists each group as a
// single field, here m_ShakeSettings.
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

void GameHUDModule::AtCreation() {
  UIModule::AtCreation();
  // The object must carry a HUDLessons component, since Initialize, ResetAll and TriggerResponse
  // use it without a check.
  mLessons = object->Get<HUDLessons>();
  // Subscribed here and not in AtEnable, so that changes of state also arrive while the HUD is
  // disabled.
  GameEvents::EngineStateChanged.Add<&GameHUDModule::OnEngineStateChanged>(this);
}

// Ends the shake, both delays and the fade before the base class cleans up, so that none of them
// goes on working on a HUD that is being destroyed.
void GameHUDModule::AtDestruction() {
  ShakeStop();
  Kill(mMessagePromptHideDelay);
  Kill(mTakedownDelay);
  Kill(mFadeTween);
  UIModule::AtDestruction();
}

// These four subscriptions last only while the HUD is enabled. Each one added here needs its
// counterpart in AtDisable, or it would outlast the disabling.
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

// ---- data sources of widgets

float GameHUDModule::GameTimeRemainingProvider() { return GameEngine::IsInstantiated() ? GameEngine::Instance()->TimeLeft() : 0; }
// Like the other providers that ask the engine, it gives 0 when there is no engine, so a widget
// can ask for its value outside a race.
float GameHUDModule::GameTimeElapsedProvider() { return GameEngine::IsInstantiated() ? GameEngine::Instance()->TimeElapsed() : 0; }

float GameHUDModule::GameProgressProvider() {
  return GameEngine::IsInstantiated() ? GameEngine::Instance()->GetPlayerProgress() : 0;
}

// Counts down to the end if the race has a survival time, and up if it has none, which is marked
// by the largest float. After 45 s, a needed time of 60 gives 15 and no limit gives 45; after 70
// s, the needed 60 gives 0 and not -10.
float GameHUDModule::GameTimeSurvivalProvider() {
  const float elapsed = GameTimeElapsedProvider();
  const float needed = LevelGoalCheck::SurvivalTime();
  const bool isLimited = needed < std::numeric_limits<float>::max();
  return isLimited ? std::max(0.f, needed - elapsed) : elapsed;
}

// Turns the challenge's score back into seconds: a score of 83250 gives 83.25 s. Without a
// challenge it gives 0, which SetupForMode takes to mean that there is no personal best.
float GameHUDModule::GameTimeChallengePBProvider() const {
  constexpr float scorePerSecond = 1000;  // see DChallenge::GetScoreForRace
  return mCurrentChallenge ? float(mCurrentChallenge->Score()) / scorePerSecond : 0;
}

// ---- set-up

using Widgets = std::initializer_list<Ref<Component>>;

// Switches the whole objects of the widgets, not just the components as SetEnabled does. A list
// can mix types because each reference converts to Ref<Component>.
static void SwitchOn(const Widgets& widgets) {
  for (auto& widget : widgets) widget->object->SetActive(true);
}
static void SwitchOff(const Widgets& widgets) {
  for (auto& widget : widgets) widget->object->SetActive(false);
}

// For widgets that read the values of the race by themselves. Widgets that follow a car are bound to the car instead.
template <class T> static void ShowAndInitialize(Ref<T> widget) {
  SwitchOn({widget});
  widget->SetEnabled(true);
  widget->Initialize();
}

// Unbinds first, so that a hidden gauge doesn't keep following the car or engine of an earlier
// race.
template <class T> static void UnbindAndHide(Ref<T> gauge) {
  gauge->Unbind();
  SwitchOff({gauge});
}

// The order matters. ResetAll comes first because it would hide whatever was set up before it.
// PlaceMap needs to know whether SetupRankList has shown the list, and InitializeMinimapPosition
// overwrites the position that PlaceMap has chosen. SetupForMode follows SetupForAllModes because
// it takes the speedometer away again in the first tutorial race.
void GameHUDModule::Initialize() {
  ResetAll();
  CanvasGroup()->SetAlpha(0);  // the HUD stays invisible until the intro is over
  const UserProgressData& progress = Storage::User().ProgressData();
  mCurrentRace = progress.currentRace;
  // Can be null, which GameTimeChallengePBProvider checks for.
  mCurrentChallenge = progress.GetChallengeInfo(progress.currentGameMode);

  SetupForAllModes();
  SetupRankList();
  PlaceMap();
  InitializeMinimapPosition();
  // Without a race, only the shared widgets are shown.
  if (mCurrentRace) SetupForMode();
  mLessons->BeginRace(mCurrentRace);
}

// Hides all widgets, so that nothing remains of an earlier race.
void GameHUDModule::ResetAll() {
  m_FloatingInfoManager->RemoveAll();
  UnbindAndHide(m_Tacho);
  UnbindAndHide(m_Speedo);
  UnbindAndHide(m_BoostBar);
  UnbindAndHide(m_FuryMode);
  SwitchOff({m_Header, m_LeftGroup, m_ScreenContainer});
  SwitchOff({m_TrackMap, m_RankList, m_PauseButton, m_InstaRespawnButton, m_SteeringIndicator});
  SwitchOff({m_TimerMajor, m_TimerMinor, m_PBTimer, m_ProgressMajor, m_ProgressMinor, m_RacePosition});
  SwitchOff({m_ScoreTarget, m_DistanceMajor, m_DistanceScore, m_AirtimeCounter, m_DestructionCounter});
  SwitchOff({m_TakedownCounter, m_TakedownScore, m_TakedownInfo, m_TakedownAnimation});
  SwitchOff({m_Statistics, m_CashBonus, m_PromptWarning, m_PromptObjective, m_ResumeCountdown.Overlay});
  // The container of the overlays stays on, while the countdown overlay was switched off above.
  SwitchOn({m_OverlaysContainer});
  mLessons->HideAll();
}

// Steering by tapping never has the indicator, whatever the player's setting for it says.
bool GameHUDModule::SteeringIndicatorEnabled() {
  return UserSettingsData::SteerControls() != UserSettingsData::Steering::Tap && UserSettingsData::SteeringIndicator();
}

void GameHUDModule::SetupForAllModes() {
  SwitchOn({m_Header, m_LeftGroup, m_ScreenContainer});
  SwitchOn({m_PauseButton, m_Statistics, m_CashBonus, m_PromptWarning, m_PromptObjective});
  SwitchOn({m_Speedo, m_TrackMap, m_BoostBar});
  const Car car = GameEngine::PlayerCar();
  m_Speedo->Bind(car);
  m_TrackMap->Bind(car);
  m_BoostBar->Bind(car);
  // Initialized even if the next line leaves it hidden, so its visibility depends on that line
  // alone.
  m_SteeringIndicator->Initialize(car);
  m_SteeringIndicator->object->SetActive(SteeringIndicatorEnabled());
}

// Adds the widgets that only the mode of this race needs.
void GameHUDModule::SetupForMode() {
  const DRace& race = *mCurrentRace;
  // Checked before the modes, so that this race gets its reduced HUD whatever its mode is.
  if (race.IsFirstTutorialRace()) {
    SwitchOff({m_Speedo});
    ShowProgress(m_ProgressMajor, UICopy::Game_Screen_Progress()->copy());
    m_ProgressMajor->AddOffset();  // this race starts in the middle of its track
  } else if (race.IsModeEndlessTakedown()) {
    ShowCountdown(m_TimerMajor);
    ShowAndInitialize(m_TakedownScore);
    SwitchOn({m_FuryMode, m_TakedownAnimation, m_TakedownInfo});
    // Bound to the engine and not to the car. ResetAll unbinds it before the next set-up, whatever
    // the mode of that race.
    m_FuryMode->Bind(GameEngine::Instance());
    m_TakedownInfo->SetAutoPlay(false);  // ShowTakedownPoints plays it
  } else if (race.IsModeEndlessDistance()) {
    ShowCountdown(m_TimerMajor);
    ShowAndInitialize(m_DistanceScore);
  } else if (race.IsModeTakedown()) {
    ShowAndInitialize(m_TakedownCounter);
    ShowCountdown(m_TimerMinor);
    SwitchOn({m_TakedownAnimation});
  } else if (race.IsModeAirtime()) {
    ShowAndInitialize(m_AirtimeCounter);
    ShowTimer(m_TimerMinor, GameTimeElapsedProvider);
    ShowProgress(m_ProgressMinor);
  } else if (race.IsModeAIRace() || race.IsModeGhostRace()) {
    ShowAndInitialize(m_RacePosition);
    ShowTimer(m_TimerMinor, GameTimeElapsedProvider);
    ShowProgress(m_ProgressMinor);
  } else if (race.IsModeDestruction()) {
    ShowAndInitialize(m_DestructionCounter);
    ShowTimer(m_TimerMinor, GameTimeElapsedProvider);
  } else if (race.IsModeSurvival()) {
    // The value of the enum serves as the index into the list of names, so that list must keep the
    // order of eRaceMode.
    const std::string modeName = UICopy::Setup_Ladder_RaceModes()->Item(int(DRace::eRaceMode::Survival));
    ShowProgress(m_ProgressMajor, modeName);
    ShowProgress(m_ProgressMinor);
    // The countdown warns when time runs low. The other timer never does, even where its provider
    // counts down to a needed time.
    if (race.IsModeSurvivalWithTimer()) ShowCountdown(m_TimerMinor);
    else ShowTimer(m_TimerMinor, GameTimeSurvivalProvider);
  } else if (race.IsModeTimeTrial()) {
    ShowCountdown(m_TimerMajor);
    // Decided once, at set-up: without a best time, the timer stays hidden as ResetAll left it,
    // instead of showing 0.
    const bool hasPersonalBest = GameTimeChallengePBProvider() > 0;
    if (hasPersonalBest) ShowTimer(m_PBTimer, [this] { return GameTimeChallengePBProvider(); });
    ShowProgress(m_ProgressMinor);
  }
}

void GameHUDModule::ShowTimer(Ref<HUDTimer> timer, std::function<float()> source) {
  ShowAndInitialize(timer);
  timer->ValueProvider = std::move(source);
  timer->SetWarningValue(0);  // never warns
}

// The warning value must be set after ShowTimer, which sets it to 0.
void GameHUDModule::ShowCountdown(Ref<HUDTimer> timer) {
  ShowTimer(timer, GameTimeRemainingProvider);
  timer->SetWarningValue(HUDTimer::LowTime);
}

void GameHUDModule::ShowProgress(Ref<HUDProgressCounter> counter, const std::string& label) {
  ShowAndInitialize(counter);
  counter->ValueProvider = GameProgressProvider;
  // An empty label leaves the counter's own text in place.
  if (!label.empty()) counter->SetLabelCopy(label);
}

// ---- rank list

bool GameHUDModule::ShouldShowRankList() const {
  if (!mCurrentRace) return false;
  const DRace& race = *mCurrentRace;
  const bool doesPlaceCount = !race.IsModeAnyTakedown() && !race.IsModeSurvival() && !race.IsModeAirtime();
  const bool isAlone = race.IsModeTimeTrial() && !race.HasOpponents();
  const bool isChainEvent = race.gameMode && race.gameMode->GameMode() == eGameMode::ChainEvent;  // its prizes depend on scores
  if (race.IsFirstTutorialRace() || !doesPlaceCount || isAlone || isChainEvent) return false;
  // The engine or its car manager may not exist yet; either case counts as having no cars.
  const Ref<::CarManager> cars = GameEngine::IsInstantiated() ? GameEngine::Instance()->CarManager() : nullptr;
  return cars && cars->HowManyCars() > 0;
}

void GameHUDModule::SetupRankList() {
  const bool isShown = ShouldShowRankList();
  m_RankList->object->SetActive(isShown);
  // Set in both cases, so that the position display doesn't go on following a list that is now
  // hidden.
  m_RacePosition->FollowRankList(isShown ? m_RankList : nullptr);
  if (!isShown) return;

  const Row<DGameMode> mode = Storage::User().ProgressData().currentGameMode;
  const bool isChallenge = mode && mode->GameMode() == eGameMode::Challenge;
  // Race, engine and car manager exist here, because ShouldShowRankList has returned true only
  // after checking all three.
  if (!mCurrentRace->IsModeEndless()) m_RankList->SetupRace(GameEngine::Instance()->CarManager()->GetAllCarsNonAlloc());
  else if (isChallenge) m_RankList->SetupDaily();  // other endless races have no ranking, so their list stays empty
}

// ---- layout

// Chooses one of the template's two positions for the map, which are the same at present.
void GameHUDModule::PlaceMap() {
  const bool isFirstRace = mCurrentRace && mCurrentRace->IsFirstTutorialRace();
  // Reads the state that SetupRankList has just set. The first tutorial race never has the list,
  // so it has to be named separately to get the low position.
  const bool isLow = m_RankList->object->IsSwitchedOn() || isFirstRace;
  m_LeftLowerContainer->SetAnchoredPosition((isLow ? m_LeftLowerPositionLow : m_LeftLowerPositionHigh)->AnchoredPosition());
}

// Moves the map to the right if the player has chosen that. Never moves it back, since the next race creates a new HUD with the map
// at the left.
void GameHUDModule::InitializeMinimapPosition() {
  if (!UserSettingsData::MinimapPositionInverted()) return;
  // Sets fixed positions taken from the template and doesn't add an offset, so that the call can
  // be repeated after each change of orientation without moving the widgets further.
  m_LeftLowerContainer->SetLocalPosition(m_MinimapRightPosition->LocalPosition());
  // The statistics move to the left, since the map now takes the right side.
  m_Statistics->object->Transform()->SetLocalPosition(m_StatisticsLeftPosition->LocalPosition());
  m_TrackMap->SetupInvertedPosition();
}

// The new orientation itself isn't needed, as both steps are the same for portrait and landscape.
void GameHUDModule::TriggerResponse(bool) {
  mLessons->PlacePopup();
  InitializeMinimapPosition();  // the template has just moved the map back to its own place
}

}  // namespace UI
