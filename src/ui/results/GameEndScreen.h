#pragma once
#include "engine/core/Static.h"
#include "game/meta/events/ChallengeInfo.h"
#include "toolkit/framework/UIScreenBase.h"
#include "toolkit/widgets/KovraButton.h"
#include "ui/results/EndResultsModule.h"

class StatsTrackingManager;

namespace UI {

// Follows every race: shows its result over the place where it ended, sends the cash that it earned, and leads on: to rewards,
// home, another try, or back to where the race was chosen.
//   GameEndScreen.cpp       from the race to the next screen
//   GameEndScreenOffer.cpp  adverts, and what watching one brings
//   GameEndScreenRetry.cpp  the same race again
class GameEndScreen : public UIScreenBase {
 public:
  using Car = engine::Ref<KovraEngine::DriftCar>;
  using Cars = std::vector<Car>;

  GameEndScreen() { screenType = UIScreenType::GameEnd; }
  // Once the server knows of the race's end. racers: in the order of the finish; didPlayerCrash: and lost, or gave up.
  static void OpenGameOver(StatsTrackingManager& stats, const Cars& racers, Car player, bool didPlayerCrash);

  // ---- the race, while the screen is open
  static engine::Static<StatsTrackingManager*> StatsFromRace;
  static engine::Static<Cars> Racers;
  static engine::Static<Car> Player;
  static engine::Static<bool> DidPlayerCrash;
  static bool DidRaceContainGhosts();
  static bool DidRaceContainAI();
  static bool RaceWasPositionBased();

  void HandleNextButton() override;  // on: an advert, a dialogue, the next screen
  static void GoToNextScreen();
  void OnPressRetryButton();
  void OnPressLeaderboardButton();
  engine::Routine OnScreenOpen() override;
  engine::Routine OnScreenClose() override;
  void AtCreation() override;
  void AtDestruction() override;
  void EachFrame() override;  // where no camera shows the race, a picture of the place stands in
  void Declare(engine::Declaration& d) override;

 private:
  void OnTurned(bool isPortrait);
  void ShowCarBesideResults();
  void SendRaceCash();
  void DoNextButton();
  void FinishedRaceEnd();
  void LetResultsLeadOn();
  static bool GoToEvent(Row<DGameMode> mode);  // false: it isn't an event that the player takes part in
  static void ClearRace();
  void OnBonusesUpdated(Row<DServerCall> item, int error);
  static void Track(const char* button);

  bool TryShowInterstitialAd(engine::Callback<> onComplete);  // false: none is due; then it goes on at once
  void ShowTripleCash();
  void OnWatchTripleCashAdClick();
  void OnMissOutTripleCashAdClick();
  void OnTripleCashAdWatched();
  void OnTripleCashAdLeft();
  int AdReward() const;  // cash
  void AskForAdReward();
  void OnAdRewardComplete(Row<DServerCall> item, int error);

  void DoPressRetryButton();
  void ShowRetryChoice(bool open);  // the cars to choose from take the place of the result
  void OnRetryPopupClosed() { ShowRetryChoice(false); }
  void OnRoundEndedClosed(engine::Ref<UIPopupBase>) { HandleNextButton(); }

  engine::Ref<EndResultsModule> resultsModule;
  engine::Ref<engine::Image> place;
  engine::Ref<engine::CanvasGroup> background;  // darkens what lies behind the texts
  engine::Ref<engine::RectTransform> tripleCashContainer, marchingAnts;
  engine::Ref<engine::TextLabel> tripleCashValueLabel, totalCashValueLabel;
  engine::Ref<KovraButton> buttonWatchTripleCashAds, buttonMissOut, buttonContinueAfterAd;
  engine::Shared<ChallengeInfo> challengeData;  // none: the race wasn't one
  bool hasOffered = false, isLeaving = false;   // an advert, once
  bool hasAskedAgain = false;                   // for what it pays
};

}  // namespace UI
