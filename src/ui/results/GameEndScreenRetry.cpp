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

void GameEndScreen::DoPressRetryButton() {
  UserData& user = Storage::User();
  AdvertisingHelpers::LoadInterstitialAd();  // for the next time
  resultsModule->OnRetryButtonPressed();
  if (challengeData && challengeData->HasEnded() && !user.TutorialData().IsTutorialInProgress(Tutorial::EndlessTakedown)) {
    Popups::MessagePopup::ShowMessagePopup(Data_UI::MessagePopup().Race_RoundEnded(), To<&GameEndScreen::OnRoundEndedClosed>(this));
    return;
  }
  if (Progress().eGameMode == eGameMode::Challenge &&
      (user.CaseData().AreAnySlotCasesPending() || user.CaseData().AreAnyInstantCasesPending()))
    return HandleBackButton();  // back home, which shows the won cases first

  Row<DGameMode> mode = Progress().currentGameMode;
  Row<DRace> race = challengeData && challengeData->Race() ? challengeData->Race() : Progress().currentRace;
  if (Progress().eGameMode == eGameMode::Training) {
    RaceLoadOptions options;
    options.ForceUnloadCurrentRace = true;
    return race->StartRace(options);
  }
  if (Progress().eGameMode == eGameMode::Versus) {
    const auto versus = Progress().GetVersusInfo(mode);
    if (!versus) return LogError("GameEndScreen::DoPressRetryButton::versus is null or empty");  // the results stay open
    Progress().currentRaceServerID = Progress().previousRaceServerID;
    mode = versus->GameMode();
    race = versus->Race();
  }
  if (!mode || !race) return LogError("GameEndScreen::DoPressRetryButton::currentGameMode is null or empty");
  mode->ShowCarSelectAndStartRace(race, {.onCarSelectAborted = To<&GameEndScreen::OnRetryPopupClosed>(this)});
  ShowRetryChoice(true);
}

// Returns the camera that renders the background of the results: that of the outro scene, or the race's own.
static Ref<Camera> BackgroundCamera(const GameEngine& race) {
  const auto cinematics = KovraEngine::RaceCinematics::InstanceOrDefault();
  const auto outro = cinematics ? cinematics->ActiveOutroAnimation() : nullptr;
  if (outro && outro->object->IsActive()) return outro->object->Get<Camera>(Scope::Descendants, Inactive::Include);
  return race.Camera() ? race.Camera()->Camera() : nullptr;
}

void GameEndScreen::ShowRetryChoice(bool open) {
  const Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  if (!race || IsDestroyed()) return;
  if (const Ref<Canvas> canvas = resultsModule->object->Get<Canvas>()) canvas->SetEnabled(!open);
  UIScreenManager::ActivateBGCamera(open);
  if (const auto colorGrading = ColorGradeManager::InstanceOrDefault(); colorGrading && !open)
    colorGrading->ApplyScheme(race->GetColorGradeEnvironment());
  if (const Ref<Camera> camera = BackgroundCamera(*race)) camera->SetEnabled(!open);
}

// ---- leaderboard

void GameEndScreen::OnPressLeaderboardButton() {
  Track("Leaderboard");
  const Row<DGameMode> mode = Progress().currentGameMode;
  if (const auto event = Progress().GetEventInfo(mode)) Popups::LeaderboardPopup::ShowLeaderboardPopup(/*closed=*/{}, mode, event);
}

}  // namespace UI
