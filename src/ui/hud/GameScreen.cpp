#include "ui/hud/GameScreen.h"
#include "engine/core/Frame.h"
#include "engine/core/Register.h"
#include "game/audio/AudioManager.h"
#include "game/boot/Main.h"
#include "game/data/sheets/audio/sounds.h"
#include "game/data/sheets/common/ServerCalls.h"
#include "game/data/sheets/ui/MessagePopup.h"
#include "game/meta/events/ChallengeInfo.h"
#include "game/meta/versus/VersusInfo.h"
#include "game/profile/Profile.h"
#include "game/profile/ServerSyncTimersManager.h"
#include "game/profile/UserProgressData.h"
#include "game/race/cinematics/RaceCinematics.h"
#include "game/race/modes/DChallenge.h"
#include "game/race/session/CarManager.h"
#include "game/race/session/GameEngine.h"
#include "game/race/session/LevelGoalCheck.h"
#include "game/race/session/RaceLoader.h"
#include "game/services/DAchievements.h"
#include "game/services/RateApp.h"
#include "game/vehicle/physics/DriftCar.h"
#include "toolkit/framework/MessagePopup.h"
#include "toolkit/framework/SkippableWaits.h"
#include "toolkit/framework/Spinner.h"
#include "toolkit/framework/UIPopupManager.h"
#include "toolkit/framework/UIScreenManager.h"
#include "toolkit/widgets/CountdownTimersManager.h"
#include "ui/dialogue/ConversationPopup.h"
#include "ui/home/Header.h"
#include "ui/hud/GameHUDModule.h"
#include "ui/hud/PauseScreenModule.h"
#include "ui/missions/ToastManager.h"
#include "ui/results/GameEndScreen.h"
#include "ui/results/RewardCardTextures.h"

using namespace engine;
using KovraAudio::AudioManager, UI::Popups::ConversationPopup, UI::Popups::MessagePopup;

namespace UI {

REGISTER(GameScreen);

void GameScreen::Declare(Declaration& d) {
  UIScreenBase::Declare(d);
  FIELD(HUDModule);
  FIELD(pauseModule);
  FIELD(bg);
  FIELD(loadingImage);
  FIELD(mFadeFakeLoadingScreen);
}

// ---- opening and closing

void GameScreen::AtCreation() {
  UIScreenBase::AtCreation();
  GameEvents::EngineHUDEventTriggered.Add<&GameScreen::EngineHUDTrigger>(this);
  GameEvents::EngineStateChanged.Add<&GameScreen::OnEngineStateChanged>(this);
  const Ref<RaceLoader> loader = RaceLoader::InstanceOrDefault();
  if (!loader) return;
  loader->RaceLoaded.Add<&GameScreen::OnRaceLoaded>(this);
  loader->RaceUnloaded.Add<&GameScreen::OnRaceUnloaded>(this);
  mRaceLoaded = loader->CurrentRaceHasLoaded();
}

// Pauses or resumes the timers of events, repairs and so on. They catch up after the race.
static void PauseMenuTimers(bool pause) {
  CountdownTimersManager::SetPauseAllTimers(pause);
  ServerSyncTimersManager::SetPauseAllTimers(pause);
}

// If a restarted race fails to load, the screen is destroyed while it is open, and OnScreenClose isn't called. So this function
// enables toasts and timers again.
void GameScreen::AtDestruction() {
  if (!mOpen || mQuitting) return;
  ToastManager::CanShowToasts(true);
  PauseMenuTimers(false);
}

Routine GameScreen::OnScreenOpen() {
  mOpen = true;
  Header::UpdateMoneyImmediately();
  Header::BeginHold();
  ToastManager::CanShowToasts(false);
  RewardCardTextures::UnloadAll();  // frees memory for the race
  bg->SetAlpha(1);
  loadingImage->SetAlpha(1);
  co_await UIScreenBase::OnScreenOpen();
  PauseMenuTimers(true);
  HUDModule->SetVisible(true, Transition::Instant);
  pauseModule->SetVisible(false, Transition::Instant);
  if (mRaceLoaded) InitialiseHUD();
  if (GameEngine::IsInstantiated()) RevealRace(GameEngine::Instance()->EngineState());  // the race may have begun already
}

Routine GameScreen::OnScreenClose() {
  mOpen = false;
  GameEvents::EngineHUDEventTriggered.Remove<&GameScreen::EngineHUDTrigger>(this);  // this screen may live on behind the results
  PauseMenuTimers(false);
  const bool resultsFollow = UIScreenManager::NextScreen() == UIScreenType::GameEnd;
  const Ref<RaceLoader> loader = RaceLoader::InstanceOrDefault();
  if (loader && !resultsFollow) co_await loader->UnloadRace();
  co_await UIScreenBase::OnScreenClose();
}

void GameScreen::OnRaceLoaded(Row<DRace>) {
  mRaceLoaded = true;
  InitialiseHUD();
}

void GameScreen::InitialiseHUD() {
  HUDModule->SetVisible(true, Transition::Instant);
  HUDModule->Initialize();
  if (const Ref<UIPopupManager> popups = UIPopupManager::Instance()) popups->ForcePopupsToFront();
}

// ---- race events

void GameScreen::EngineHUDTrigger(const EngineHUDEvent& event) {
  switch (event.eventType) {
    case HUD_EVENT_TYPE::wonLevel:
    case HUD_EVENT_TYPE::lostLevel: StartRoutine(RaceEnd()); break;
    case HUD_EVENT_TYPE::hudActivate: HUDModule->SetVisible(true, Transition::Instant); break;
    // A hidden HUD receives no events itself.
    case HUD_EVENT_TYPE::show_ui: HUDModule->SetVisible(true, Transition::Animated); break;
    default: break;
  }
}

void GameScreen::OnEngineStateChanged(const EngineStateEvent& event) {
  if (event.newState == ENGINESTATE::paused) ShowPauseMenu();
  if (event.newState == ENGINESTATE::running) lastResumeFrame = Clock::frame;
  RevealRace(event.newState);
}

void GameScreen::RevealRace(ENGINESTATE state) {
  const bool isRunning = state == ENGINESTATE::running;  // true for races without an intro
  const bool isVisible =
      isRunning || state == ENGINESTATE::raceIntro || state == ENGINESTATE::cinematic || state == ENGINESTATE::rollingStart;
  const float delay = isRunning ? 0 : .3f;  // no delay if the race's clock is running already
  if (isVisible && mFadeFakeLoadingScreen) Tween::Fade(bg, 0, .8f)->SetDelay(delay)->SetUnscaled();
}

void GameScreen::EachFrame() {
  UIScreenBase::EachFrame();
  CheckGracePeriod();
}

// Ends the race when the round of its challenge is over and the time to finish running races has passed, too.
void GameScreen::CheckGracePeriod() {
  const Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  constexpr int framesBetweenChecks = 15;
  if (!race || Clock::frame % framesBetweenChecks) return;
  const Row<DGameMode> mode = Progress().currentGameMode;
  const bool hasRounds = !mode || mode->GameMode() == eGameMode::Challenge;  // a race without a mode may belong to a challenge, too
  if (!hasRounds) return;
  const ENGINESTATE state = race->EngineState();
  const bool isRaceActive = state == ENGINESTATE::running || state == ENGINESTATE::raceIntro ||
      (state == ENGINESTATE::paused && pauseModule->IsVisible());
  if (!isRaceActive || !Progress().IsPastRoundGracePeriod()) return;
  Progress().raceEndedByGracePeriod = true;
  race->SetEngineState(ENGINESTATE::paused);  // as if the player had paused and quit
  EndRaceAsLost();
}

// ---- pause

// While the server is busy, no server call can start, so checking a single call is enough.
static bool IsServerFree() { return Data_Common::ServerCalls().raceAppSuspend()->CanStartCall(); }

void GameScreen::ShowPauseMenu() {
  const Ref<UIPopupManager> popups = UIPopupManager::Instance();
  popupContainerSiblingIndexPrePause.reset();
  const bool movesPopups = popups && IsServerFree();  // if the server is busy, its messages have to stay in front
  if (movesPopups) popupContainerSiblingIndexPrePause = popups->ForcePopupsToBack();
  pauseModule->SetVisible(true, Transition::Animated);
  Data_Audio::sounds().UIGamePause()->Play();
  AudioManager::PauseGame();
}

void GameScreen::HidePauseMenu() {
  if (GameEngine::Instance()->EngineState() != ENGINESTATE::paused) return;  // second press while the menu fades out
  if (const Ref<UIPopupManager> popups = UIPopupManager::Instance()) {
    if (popupContainerSiblingIndexPrePause) popups->SetPopupSiblingIndex(*popupContainerSiblingIndexPrePause);
    else popups->ForcePopupsToFront();
  }
  pauseModule->SetVisible(false, Transition::Animated);
  HUDModule->SetVisible(true, Transition::Animated);
  GameEngine::Instance()->togglePause(PauseSwitch::Off);
  Data_Audio::sounds().UIGameUnpause()->Play();
  AudioManager::UnpauseGame();
}

// Returns true while keys drive the car, even if a hint is open. In the pause menu, and in popups that stop the race, they press
// buttons instead.
bool GameScreen::TakesKeys() const {
  const Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  const ENGINESTATE state = race ? race->EngineState() : ENGINESTATE::loading;
  return state == ENGINESTATE::running || (state != ENGINESTATE::paused && !UIPopupManager::IsAnyPopupOpen());
}

std::string GameScreen::ActivePart() const { return pauseModule->ActivePageName(); }

void GameScreen::HandleBackButton() {
  const Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  if (!race) return;
  if (race->EngineState() == ENGINESTATE::running) {
    // The same press has just skipped the intro, so it shouldn't pause the race too
    const bool hasSkippedCinematic = lastResumeFrame == Clock::frame;
    if (!hasSkippedCinematic) race->togglePause();
  } else if (race->EngineState() == ENGINESTATE::paused && pauseModule->IsVisible()) {
    const bool hasClosedPage = pauseModule->GoBack();
    if (!hasClosedPage) LeaveRace();
  }
}

void GameScreen::LeaveRace() {
  const Row<DRace> race = Progress().currentRace;
  if (race && race->IsTutorialRace()) Main::QuitApp();  // new players have no menu to return to yet
  else ReturnToMenu();
}

// ---- quitting and restarting

static bool IsConfirmed(Ref<UIPopupBase> popup) {
  const Ref<MessagePopup> message = popup.As<MessagePopup>();
  return message && message->Response() == MessagePopup::MessageResponse::Confirm;
}

void GameScreen::ReturnToMenu() {
  MessagePopup::ShowMessagePopup(Data_UI::MessagePopup().Race_QuitRace(), To<&GameScreen::OnConfirmQuitRace>(this));
}

// Moves all popups behind the pause menu again: the confirmation has brought them to the front, where a hint would cover the menu.
static void GoBackToPauseMenu() {
  if (const Ref<UIPopupManager> popups = UIPopupManager::Instance()) popups->ForcePopupsToBack();
}

void GameScreen::OnConfirmQuitRace(Ref<UIPopupBase> popup) {
  if (IsConfirmed(popup)) EndRaceAsLost();
  else GoBackToPauseMenu();
}

void GameScreen::EndRaceAsLost() {
  const Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  if (!race) return;
  if (const auto car = GameEngine::PlayerCar()) car->QuitRace();  // sets the final place for the report, which the next line sends
  race->SetEngineState(ENGINESTATE::lostLevel);
  race->QuitRace();
}

void GameScreen::RestartRace() {
  auto& messages = Data_UI::MessagePopup();
  if (Progress().IsPastRoundGracePeriod())
    MessagePopup::ShowMessagePopup(messages.Race_RoundEnded(), To<&GameScreen::OnClosedRoundEndedPopup>(this));
  else MessagePopup::ShowMessagePopup(messages.Race_RestartRace(), To<&GameScreen::OnConfirmRestartRace>(this));
}

void GameScreen::OnConfirmRestartRace(Ref<UIPopupBase> popup) {
  if (!IsConfirmed(popup)) return GoBackToPauseMenu();
  if (GameEngine::Instance()->isTest) {  // the menus and the server don't know the race of the track tester, so it restarts itself
    HidePauseMenu();
    return GameEngine::Instance()->Reset();
  }
  const Row<DRace> race = Progress().currentRace;
  const Row<DGameMode> mode = Progress().currentGameMode;
  RaceLoadOptions options = RaceLoadOptions::Default();
  options.InitialCarDamage = 1 - GameEngine::PlayerCar()->HealthP();
  options.ForceUnloadCurrentRace = true;
  const bool isPlayersCar = mode && mode->GetPlayerCarData(race);
  if (isPlayersCar) mode->SendRaceAppSuspendedCall();  // stores the damage; lent cars have none to store
  RaceLoader::LoadRaceAndStart(race, options);
}

// ---- end of the race

Routine GameScreen::RaceEnd() {
  pauseModule->SetVisible(false, Transition::Instant);
  const Row<DGameMode> mode = Progress().currentGameMode;
  if (!mode || GameEngine::Instance()->isTest) co_return;  // the server doesn't know races that were started without the menus
  const bool isChallenge = Progress().eGameMode == eGameMode::Challenge;
  if (const Shared<ChallengeInfo> info = isChallenge ? Progress().GetChallengeInfo(mode) : nullptr)
    challengePersonalBest = info->Score();
  Routine request = mode->SetRaceFinishedAsync(
      LevelGoalCheck::DidWinRace(), Progress().wasLastRaceFirstWin, To<&GameScreen::OnSetRaceFinishedReturned>(this));
  co_await request;  // not in the same statement, which g++ 12 would miscompile: see docs/engine.md
}

// Opens the results even if the server has reported an error.
void GameScreen::OnSetRaceFinishedReturned(Row<DServerCall>, int) {
  Spinner::Hide();
  if (!LevelGoalCheck::DidWinRace()) Progress().wasLastRaceFirstWin = false;
  if (IsDestroyed()) return;
  if (const Ref<UIPopupManager> popups = UIPopupManager::Instance())
    if (const Ref<ConversationPopup> conversation = popups->CurrentPopup().As<ConversationPopup>()) conversation->ClosePopup();
  AudioManager::EndRace();
  const KovraEngine::LevelEndDelay& delay = GameEngine::LevelEndDelay;
  StartRoutine(ShowResults(GameEngine::Instance()->DidPlayerCrashAndLose() ? delay.endScreenLose : delay.endScreenWin));
}

Routine GameScreen::ShowResults(float delay) {
  constexpr float unskippableTime = 1.2f;  // s; the player may still be steering, and these touches mustn't skip the delay
  SkippableWaits waits;
  co_await RealSeconds(std::min(delay, unskippableTime));
  co_await waits.Wait(delay - unskippableTime);

  const Ref<GameEngine> race = GameEngine::Instance();
  const bool didCrashAndLose = race->DidPlayerCrashAndLose();
  GameEndScreen::OpenGameOver(GameEngine::StatsTracking(), race->CarManager()->GetCarsFinishingList(), GameEngine::PlayerCar(),
      didCrashAndLose || race->DidQuitRace());
  if (!didCrashAndLose) {
    race->object->SetActive(false);
    PlayRaceEndSequence();
  }
  if (LevelGoalCheck::DidWinRace() && Progress().eGameMode == eGameMode::Versus) RewardVersusWin();
}

// Players are asked rarely, and only after a success: after wins that lead to 400 to 409 points, 800 to 809, and so on.
static bool ShouldAskForRating(int64_t score) { return score >= 400 && score % 400 < 10; }

void GameScreen::RewardVersusWin() {
  for (const char* achievement : {"versus5", "versus20", "versus50"}) DAchievements::Increment(achievement, 1);
  const Shared<VersusInfo> versus = Progress().GetVersusInfo(Progress().currentGameMode);
  if (versus && ShouldAskForRating(versus->Score())) RateApp::IsDue = true;
}

void GameScreen::PlayRaceEndSequence() {
  const bool isChallenge = Progress().eGameMode == eGameMode::Challenge;
  const bool showVictory =
      isChallenge ? DChallenge::GetScoreForRace(Progress().currentRace) > challengePersonalBest : LevelGoalCheck::DidWinRace();
  if (const auto cinematics = KovraEngine::RaceCinematics::Instance()) cinematics->PlayOutroCinematic(showVictory);
}

}  // namespace UI
