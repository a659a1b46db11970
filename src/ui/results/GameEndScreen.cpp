#include "ui/results/GameEndScreen.h"
#include "core/QuonLog.h"
#include "core/Timers.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "engine/render/Camera.h"
#include "engine/storage/Resources.h"
#include "game/data/sheets/common/Tracking.h"
#include "game/data/sheets/ui/MessagePopup.h"
#include "game/meta/cases/PendingRewards.h"
#include "game/meta/events/ChainEventInfo.h"
#include "game/meta/events/OpponentData.h"
#include "game/profile/Profile.h"
#include "game/profile/UserCarData.h"
#include "game/profile/UserCaseData.h"
#include "game/profile/UserData.h"
#include "game/profile/UserProgressData.h"
#include "game/profile/UserSettingsData.h"
#include "game/profile/UserStoreData.h"
#include "game/profile/UserTutorialData.h"
#include "game/profile/server/ErrorCode.h"
#include "game/profile/server/UnhandledError.h"
#include "game/race/cameras/CameraLook.h"
#include "game/race/cameras/CarCamera.h"
#include "game/race/cinematics/RaceCinematics.h"
#include "game/race/cinematics/RaceFinishAnimation.h"
#include "game/race/modes/RaceSettlement.h"
#include "game/race/session/GameEngine.h"
#include "game/race/session/LevelGoalCheck.h"
#include "game/race/session/RaceLoader.h"
#include "game/services/AdsManager.h"
#include "game/services/AdvertisingHelpers.h"
#include "game/vehicle/physics/DriftCar.h"
#include "toolkit/framework/Fader.h"
#include "toolkit/framework/HomeHistoryTag.h"
#include "toolkit/framework/MessagePopup.h"
#include "toolkit/framework/ResponsiveOrientationTrigger.h"
#include "toolkit/framework/UIScreenManager.h"
#include "ui/home/Header.h"
#include "ui/loading/LoadingScreen.h"
#include "ui/missions/ToastManager.h"

using namespace engine;
using DRIVERTYPE = KovraEngine::DriftCar::DRIVERTYPE;

namespace UI {

REGISTER(GameEndScreen);

Static<StatsTrackingManager*> GameEndScreen::StatsFromRace;
Static<GameEndScreen::Cars> GameEndScreen::Racers;
Static<GameEndScreen::Car> GameEndScreen::Player;
Static<bool> GameEndScreen::DidPlayerCrash;

void GameEndScreen::Declare(Declaration& d) {
  UIScreenBase::Declare(d);
  FIELD(resultsModule);
  FIELD(place);
  FIELD(background);
  FIELD(tripleCashContainer);
  FIELD(marchingAnts);
  FIELD(tripleCashValueLabel);
  FIELD(totalCashValueLabel);
  FIELD(buttonWatchTripleCashAds);
  FIELD(buttonMissOut);
  FIELD(buttonContinueAfterAd);
  CALL(HandleNextButton);
  CALL(OnPressRetryButton);
  CALL(OnPressLeaderboardButton);
  CALL(OnWatchTripleCashAdClick);
  CALL(OnMissOutTripleCashAdClick);
}

void GameEndScreen::EachFrame() {
  UIScreenBase::EachFrame();
  const auto rendersToScreen = [](const Camera* camera) { return !camera->target; };
  place->object->SetActive(std::ranges::none_of(Camera::Running(), rendersToScreen));
}

// ---- opened after a race

void GameEndScreen::OpenGameOver(StatsTrackingManager& stats, const Cars& racers, Car player, bool didPlayerCrash) {
  UserProgressData& progress = Progress();
  Timers::GameTimeScaleBackToOriginal();
  StatsFromRace = &stats;
  Racers = racers;
  Player = player;
  DidPlayerCrash = didPlayerCrash;
  const auto car = progress.currentGameMode ? progress.currentGameMode->GetPlayerCarData(progress.currentRace) : nullptr;
  if (car) car->SetNew(false);  // the garage marks cars as new until they have been driven
  QuonLog::Log("Game Mode: " + (progress.currentGameMode ? progress.currentGameMode->id : "") +
      ". Race Complete: " + (progress.currentRace ? progress.currentRace->id : ""));
  // A rematch needs the id under which the server knows this race. It is stored already, unless the result couldn't be sent.
  if (!progress.currentRaceServerID.empty()) progress.previousRaceServerID = progress.currentRaceServerID;
  else if (progress.previousRaceServerID.empty())
    LogError("DGameMode::ParseRaceEndData::currentRaceServerID and previousRaceServerID is null or empty");

  const Ref<UIScreenManager> screens = UIScreenManager::Instance();
  if (!screens || UIScreenManager::CurrentScreen() != UIScreenType::Game) return;  // the player has left the race meanwhile
  screens->SetDestroyOnClosed(false);                                              // the race stays visible in the background
  UIScreenManager::SwitchScreen(
      UIScreenType::GameEnd, {.recordScreenHistory = false, .showLoadingScreen = false, .closePopUps = false});
  screens->SetDestroyOnClosed(true);
}

static bool HasRival(DRIVERTYPE type) {
  return std::ranges::any_of(GameEndScreen::Racers,
      [type](const GameEndScreen::Car& car) { return car && !car->IsPlayer && car->finalDriverType == type; });
}
bool GameEndScreen::DidRaceContainGhosts() { return HasRival(DRIVERTYPE::Ghost); }
bool GameEndScreen::DidRaceContainAI() { return HasRival(DRIVERTYPE::AI); }

// Returns true if the race was about positions, and had rivals.
bool GameEndScreen::RaceWasPositionBased() {
  const Row<DRace> race = Progress().currentRace;
  if (race->IsModeAnyTakedown()) return false;
  constexpr int anyPlace = 50;  // more than there are racers; the data sheets write it for races that aren't about positions
  if (race->requiredPlacement >= anyPlace) return false;
  return DidRaceContainGhosts() || DidRaceContainAI() || race->IsModeGhostRace() || race->IsModeAIRace();
}

void GameEndScreen::ClearRace() {
  StatsFromRace = nullptr;
  Racers.clear();
  Player = nullptr;
  DidPlayerCrash = false;
}

void GameEndScreen::OnOrientationChanged(bool) {
  if (resultsModule->IsOpen()) ShowCarBesideResults();
}

// ---- opening and closing

void GameEndScreen::AtCreation() {
  ResponsiveOrientationTrigger::OnChanged.Add<&GameEndScreen::OnOrientationChanged>(this);
  resultsModule->SetVisible(false, Transition::Instant);
  UIScreenBase::AtCreation();
}
void GameEndScreen::AtDestruction() { ClearRace(); }

Routine GameEndScreen::OnScreenOpen() {
  ToastManager::CanShowToasts(false);
  showHeader = Progress().eGameMode != eGameMode::Training;
  tripleCashContainer->object->SetActive(false);
  background->SetAlpha(0);
  if (Progress().currentRace) place->SetSprite("track/" + Progress().currentRace->level);
  Header::SetCashAndGoldButtonsActive(false);  // the buttons stay disabled until the results are closed
  co_await RealSeconds(.2f);                   // shows the scene alone for a moment
  co_await UIScreenBase::OnScreenOpen();
  Tween::Fade(background, 1, .5f)->SetUnscaled();
  co_await RealSeconds(.25f);  // waits until the background is half visible, so that the texts are readable
  challengeData = Progress().GetChallengeInfo(Progress().currentGameMode);
  resultsModule->SetVisible(true, Transition::Instant);
  ShowCarBesideResults();
  SendRaceCash();
  if (std::exchange(Progress().raceEndedByGracePeriod, false)) AnnounceEndOfRound();
}

// The round of a challenge has ended while the player was driving.
void GameEndScreen::AnnounceEndOfRound() {
  resultsModule->DisableRetryButton();
  if (LevelGoalCheck::IsVailid())  // only a valid score was saved, as the message says
    Popups::MessagePopup::ShowMessagePopup(Data_UI::MessagePopup().Race_RoundEnded(), /*popupClosedCallback=*/nullptr);
}

// Shows the car behind the results where the screen has room. In landscape, the scene is mirrored for this, so that the car stands
// beside the results. In portrait, the race's camera, which still shows a wreck, aims so that the car appears between the
// leaderboard and the earnings.
void GameEndScreen::ShowCarBesideResults() {
  const Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  if (race && race->Camera()) race->Camera()->aimsBelowDriverNames = IsPortrait() && resultsModule->ShowsLeaderboard();
  const Ref<KovraEngine::RaceCinematics> cinematics = KovraEngine::RaceCinematics::InstanceOrDefault();
  const Ref<KovraEngine::RaceFinishAnimation> outroAnimation = cinematics ? cinematics->ActiveOutroAnimation() : nullptr;
  const Ref<KovraEngine::CameraLook> outroCamera =
      outroAnimation ? outroAnimation->object->Get<KovraEngine::CameraLook>(Scope::Descendants) : nullptr;
  if (!outroCamera) return;
  const bool isCarBesideResults = !IsPortrait() && resultsModule->HasRoomOnTheLeft();
  outroCamera->SetMirrored(isCarBesideResults);
  // After a rotation, the template restores the sprite for portrait.
  if (isCarBesideResults) background->object->Get<Image>()->SetSprite("shape/fade-down");
}

Routine GameEndScreen::OnScreenClose() {
  const UIScreenType next = UIScreenManager::NextScreen();
  const bool isRetry = next == UIScreenType::Game;
  if (resultsModule->IsOpen()) resultsModule->SetVisible(false, Transition::Instant);
  if (const Ref<RaceLoader> loader = RaceLoader::Instance()) co_await loader->UnloadRace();
  const bool isRaceDone = !isRetry && next != UIScreenType::Rewards;  // the rewards screen still needs the race
  if (isRaceDone && Progress().currentGameMode) Progress().currentGameMode->ClearCurrentRaceData(Progress().currentRace);
  if (!isRetry) OpponentData::DestroyOpponentAvatarTextures();
  Progress().racePowerups.clear();
  ClearRace();
  co_await Resources::UnloadUnused();
  co_await UIScreenBase::OnScreenClose();
  ToastManager::CanShowToasts(true);
}

// Sends the cash at once, since the player may quit the game here. In chain events it is part of the race result.
void GameEndScreen::SendRaceCash() {
  if (resultsModule->RewardsSentToServer() || Progress().eGameMode == eGameMode::ChainEvent) return;
  Header::BeginHold();  // ends with the last coin, or on the home screen
  RaceSettlement::SendCash(resultsModule->EarnedCashTotal(), To<&GameEndScreen::OnBonusesUpdated>(this));
}
void GameEndScreen::OnBonusesUpdated(Row<DServerCall> item, int error) {
  if (error != ErrorCode::SUCCESS) ShowUnhandledError(item, error);
}

// ---- leaving

void GameEndScreen::HandleNextButton() {
  if (isLeaving) return;
  Track("Continue");
  const bool mayAdvertise =
      UserSettingsData::GDPR_HasConsented() && Storage::User().TutorialData().IsTutorialCompleted(Tutorial::VersusRace2);
  if (!mayAdvertise || hasConsideredAd) return DoNextButton();
  resultsModule->SetContinueButtonEnabled(false);
  hasConsideredAd = true;
  // In chain events the server triples the cash in the event's case, so it needs the race result first.
  const bool isResultPending = Progress().eGameMode == eGameMode::ChainEvent && RaceSettlement::IsResultWaiting();
  if (Progress().eGameMode == eGameMode::Challenge || resultsModule->EarnedCashTotal() < 1)
    TryShowInterstitialAd(To<&GameEndScreen::DoNextButton>(this));
  else if (AdsManager::IsSupersonicRewardReady() && !isResultPending) ShowTripleCash();
  else DoNextButton();
}

void GameEndScreen::DoNextButton() {
  AdvertisingHelpers::LoadInterstitialAd();
  if (resultsModule->HasDialogToShow()) {
    ShowContinueButton();
    return resultsModule->ShowEndRaceDialogue();
  }
  if (resultsModule->IsRaceEndDialogueMultiPart()) {
    ShowContinueButton();
    resultsModule->SetDialogueVisible(true);  // an offer may have hidden it
    return resultsModule->OnContinueButtonPressed();
  }
  FinishedRaceEnd();
  Header::ClearCurrencyShowers();
}

// Opens the next screen. If the transition is refused, the player can try again.
void GameEndScreen::FinishedRaceEnd() {
  isLeaving = true;
  if (!Storage::User().TutorialData().CheckTutorialAtStartup()) GoToNextScreen();  // a tutorial may switch screens by itself
  if (UIScreenManager::Transitioning()) return;
  isLeaving = false;
  ShowContinueButton();
  UIScreenManager::LockUIInput(false);
}

// Replaces an offer above the results by the continue button.
void GameEndScreen::ShowContinueButton() {
  tripleCashContainer->object->SetActive(false);
  resultsModule->SetContinueButtonEnabled(true);
}

bool GameEndScreen::GoToEvent(Row<DGameMode> mode) {
  std::any tag = mode;  // tells the tab of events what to show: a chain event by its id, others by their mode
  if (const Row<DChainEvent> chain = dynamic_cast<DChainEvent*>(mode.Get())) {
    if (!Progress().GetChainEventInfo(mode)) return false;
    tag = chain->id;
  } else if (!Progress().GetSpecialEventInfo(mode) && !Progress().GetChallengeInfo(mode)) return false;
  GoHome(MainNavModules::Events, tag);
  return true;
}

bool GameEndScreen::GoToRewards() {
  const UserCaseData& cases = Storage::User().CaseData();
  const auto caseWithoutSlot = cases.GetCaseWithoutSlot();
  PendingRewards::Current.raceCase = caseWithoutSlot;
  if (!caseWithoutSlot && !Storage::User().IsLevelUpPending() && !cases.AreAnyInstantCasesPending()) return false;
  LoadingScreen::HideLoaderOnNextScreenTransition(true);
  PendingRewards::OpenWithNavigationTarget(UIScreenType::None, {.recordScreenHistory = false});
  // Makes the screen black during the transition, since nothing else covers it. UIScreenManager fades back in afterwards.
  if (UIScreenManager::Transitioning()) Fader::GotoBlack();
  return true;
}

// Opens the first of these that has something to show: the rewards, the home screen with new cases, the event of the race, the
// store with a new offer, the screen where the race was chosen.
void GameEndScreen::GoToNextScreen() {
  LoadingScreen::HideLoaderOnNextScreenTransition(false);
  UIScreenManager::LockUIInput(true);
  if (GoToRewards()) return;
  UserData& user = Storage::User();
  if (user.CaseData().AreAnySlotCasesPending())
    return UIScreenManager::SwitchScreen(
        UIScreenType::Home, {.recordScreenHistory = false, .customHistoryTag = MainNavModules::Race});
  const Row<DGameMode> mode = Progress().currentGameMode;
  const eGameMode modeType = mode ? mode->GameMode() : eGameMode::None;
  const bool isEvent = modeType == eGameMode::SpecialEvent || modeType == eGameMode::Challenge || modeType == eGameMode::ChainEvent;
  if (isEvent && GoToEvent(mode)) return;
  if (!isEvent && user.StoreData().CanShowNewOffers()) return GoHome(MainNavModules::Store, user.StoreData().GetNewOffer());
  if (UIScreenManager::LastScreen() == UIScreenType::None)
    UIScreenManager::SwitchScreen(UIScreenType::Home, {.recordScreenHistory = false});
  else UIScreenManager::SwitchToPreviousScreen();
}

void GameEndScreen::Track(const char* button) {
  const Row<DRace> race = Progress().currentRace;
  if (!race)
    return LogError(std::string("GameEndScreen::Track_Button_") + button + "::Storage.User.ProgressData.currentRace is null");
  Data_Common::Tracking().Event_RaceResults()->LogEvent(
      {.action = {"Press"}, .label = {button, std::string(EnumNames<DRace::eRaceMode>::Of(race->raceMode)), race->id}});
}

}  // namespace UI
