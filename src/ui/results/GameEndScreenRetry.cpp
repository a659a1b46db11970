#include <utility>
#include "core/QuonLog.h"
#include "game/data/sheets/ui/MessagePopup.h"
#include "game/meta/versus/VersusInfo.h"
#include "game/profile/Profile.h"
#include "game/profile/UserCaseData.h"
#include "game/profile/UserData.h"
#include "game/profile/UserProgressData.h"
#include "game/profile/UserTutorialData.h"
#include "game/race/cameras/CarCamera.h"
#include "game/race/cinematics/RaceCinematics.h"
#include "game/race/cinematics/RaceFinishAnimation.h"
#include "game/race/effects/ColorGradeManager.h"
#include "game/race/session/GameEngine.h"
#include "game/race/session/RaceLoader.h"
#include "game/services/AdvertisingHelpers.h"
#include "toolkit/framework/MessagePopup.h"
#include "toolkit/framework/UIScreenManager.h"
#include "ui/events/LeaderboardPopup.h"
#include "ui/results/GameEndScreen.h"

using namespace engine;

namespace UI {

void GameEndScreen::OnPressRetryButton() {
  Track("Retry");
  TryShowInterstitialAd(To<&GameEndScreen::DoPressRetryButton>(this));
}

// Returns true if the challenge's round has ended, so that the player can't retry. Always false during the tutorial, which the
// player has to complete, whatever the round.
static bool HasRoundEnded(const Shared<ChallengeInfo>& challenge) {
  return challenge && challenge->HasEnded() && !Storage::User().TutorialData().IsTutorialInProgress(Tutorial::EndlessTakedown);
}
static bool AreCasesWaiting() {
  const UserCaseData& cases = Storage::User().CaseData();
  return cases.AreAnySlotCasesPending() || cases.AreAnyInstantCasesPending();
}

// Returns the race to drive again, with its game mode. They are null, and an error is logged, if the event is no longer known.
static std::pair<Row<DGameMode>, Row<DRace>> FindRaceToRetry(const Shared<ChallengeInfo>& challenge) {
  const Row<DGameMode> mode = Progress().currentGameMode;
  if (Progress().eGameMode == eGameMode::Versus) {
    const auto versus = Progress().GetVersusInfo(mode);
    if (versus) return {versus->GameMode(), versus->Race()};
    LogError("GameEndScreen::DoPressRetryButton::versus is null or empty");
    return {};
  }
  if (!mode) LogError("GameEndScreen::DoPressRetryButton::currentGameMode is null or empty");
  if (challenge && challenge->Race()) return {mode, challenge->Race()};  // another race if a new round has begun
  return {mode, Progress().currentRace};
}

void GameEndScreen::DoPressRetryButton() {
  AdvertisingHelpers::LoadInterstitialAd();  // loads the advert that will be shown next time
  resultsModule->OnRetryButtonPressed();
  if (HasRoundEnded(challengeData)) {
    Popups::MessagePopup::ShowMessagePopup(Data_UI::MessagePopup().Race_RoundEnded(), To<&GameEndScreen::OnRoundEndedClosed>(this));
    return;
  }
  // Won cases are shown before a challenge is repeated, on the home screen, from which it can be started again. In other modes they
  // wait until after the next race.
  const bool returnsHome = Progress().eGameMode == eGameMode::Challenge && AreCasesWaiting();
  if (returnsHome) return HandleBackButton();  // returns to the previous screen: challenges are started on the home screen
  if (Progress().eGameMode == eGameMode::Training) return RetryTraining();

  const auto [mode, race] = FindRaceToRetry(challengeData);
  if (!mode || !race) return;  // the results stay open
  if (Progress().eGameMode == eGameMode::Versus) {
    // The server knows a rematch under the same id as the first race against these opponents.
    Progress().currentRaceServerID = Progress().previousRaceServerID;
    if (Progress().currentRaceServerID.empty())
      LogError("GameEndScreen::DoPressRetryButton::previousRaceServerID is null or empty");
  }
  mode->ShowCarSelectAndStartRace(race, {.onCarSelectAborted = To<&GameEndScreen::OnRetryPopupClosed>(this)});
  SetResultsHidden(true);
}

void GameEndScreen::RetryTraining() {
  RaceLoadOptions options;
  options.ForceUnloadCurrentRace = true;  // the race is still loaded behind the results
  Progress().currentRace->StartRace(options);
}

// Returns the camera that renders the background of the results: that of the outro scene, or the race's own.
static Ref<Camera> BackgroundCamera(const GameEngine& race) {
  const auto cinematics = KovraEngine::RaceCinematics::InstanceOrDefault();
  const auto outro = cinematics ? cinematics->ActiveOutroAnimation() : nullptr;
  if (outro && outro->object->IsActive()) return outro->object->Get<Camera>(Scope::Descendants, Inactive::Include);
  return race.Camera() ? race.Camera()->Camera() : nullptr;
}

// Hides the results while the player selects a car. The garage then draws the background: the race's camera is off, that of the
// interface is on. The garage also changes the colours, which are restored afterwards.
void GameEndScreen::SetResultsHidden(bool isHidden) {
  const Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  if (!race || IsDestroyed()) return;
  if (const Ref<Canvas> canvas = resultsModule->object->Get<Canvas>()) canvas->SetEnabled(!isHidden);
  UIScreenManager::ActivateBGCamera(isHidden);
  const auto colorGrading = ColorGradeManager::InstanceOrDefault();
  if (colorGrading && !isHidden) colorGrading->ApplyScheme(race->GetColorGradeEnvironment());
  if (const Ref<Camera> camera = BackgroundCamera(*race)) camera->SetEnabled(!isHidden);
}

// ---- leaderboard

void GameEndScreen::OnPressLeaderboardButton() {
  Track("Leaderboard");
  const Row<DGameMode> mode = Progress().currentGameMode;
  if (const auto event = Progress().GetEventInfo(mode)) Popups::LeaderboardPopup::ShowLeaderboardPopup(/*closed=*/{}, mode, event);
}

}  // namespace UI
