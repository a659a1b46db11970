#pragma once
#include <vector>
#include "engine/core/Static.h"
#include "game/meta/events/ChallengeInfo.h"
#include "toolkit/framework/UIScreenBase.h"
#include "toolkit/widgets/KovraButton.h"
#include "ui/results/EndResultsModule.h"

class StatsTrackingManager;

namespace UI {

// The screen after each race: shows the results in front of the track, sends the earned cash, and continues with rewards, the home
// screen, a retry, or the screen where the race was chosen.
//   GameEndScreen.cpp       from the race to the next screen
//   GameEndScreenOffer.cpp  adverts, and the reward for watching one
//   GameEndScreenRetry.cpp  retry and leaderboard
class GameEndScreen : public UIScreenBase {
 public:
  using Car = engine::Ref<KovraEngine::DriftCar>;
  using Cars = std::vector<Car>;

  GameEndScreen() { screenType = UIScreenType::GameEnd; }
  // Called when the race result has been sent, whatever the server has answered. racers: in finishing order. didPlayerCrash: the
  // player has lost by a crash, or quit.
  static void OpenGameOver(StatsTrackingManager& stats, const Cars& racers, Car player, bool didPlayerCrash);

  // ---- the race, while the screen is open
  static engine::Static<StatsTrackingManager*> StatsFromRace;
  static engine::Static<Cars> Racers;
  static engine::Static<Car> Player;
  static engine::Static<bool> DidPlayerCrash;  // lost by a crash, or quit
  static bool DidRaceContainGhosts();
  static bool DidRaceContainAI();
  static bool RaceWasPositionBased();

  // Called by the buttons in GameEndScreen.json. "Continue" leads to an advert, then to the dialogue, then to the next screen.
  void HandleNextButton() override;
  void OnPressRetryButton();
  void OnPressLeaderboardButton();

  static void GoToNextScreen();
  engine::Routine OnScreenOpen() override;
  engine::Routine OnScreenClose() override;
  void AtCreation() override;
  void AtDestruction() override;
  void EachFrame() override;  // shows a picture of the track while no camera renders the race
  void Declare(engine::Declaration& d) override;

 private:
  void OnOrientationChanged(bool isPortrait);
  void ShowCarBesideResults();
  void SendRaceCash();
  void OnBonusesUpdated(Row<DServerCall> item, int error);
  void AnnounceEndOfRound();
  static void ClearRace();

  // ---- leaving, in this order
  void DoNextButton();     // called after the advert: shows the next line of the dialogue, or calls FinishedRaceEnd
  void FinishedRaceEnd();  // called after the dialogue: opens the next screen
  void ShowContinueButton();
  static bool GoToRewards();                   // false if none are waiting
  static bool GoToEvent(Row<DGameMode> mode);  // false if the mode isn't a current event
  static void Track(const char* button);

  // ---- adverts, and the offer to triple the cash by watching one
  void TryShowInterstitialAd(engine::Callback<> onComplete);  // onComplete is called after the advert, or at once if none is due
  void ShowTripleCash();
  void OnWatchTripleCashAdClick();
  void OnMissOutTripleCashAdClick();
  void OnTripleCashAdWatched();
  void OnTripleCashAdLeft();
  int AdReward() const;  // cash
  void RequestAdReward();
  void OnAdRewardComplete(Row<DServerCall> item, int error);
  void SetOfferInteractable(bool isInteractable);

  // ---- retry
  void DoPressRetryButton();
  void RetryTraining();
  void ShowRetryChoice(bool open);  // the car selection replaces the results while it is open
  void OnRetryPopupClosed() { ShowRetryChoice(false); }
  void OnRoundEndedClosed(engine::Ref<UIPopupBase>) { HandleNextButton(); }

  engine::Ref<EndResultsModule> resultsModule;
  engine::Ref<engine::Image> place;             // picture of the track
  engine::Ref<engine::CanvasGroup> background;  // darkens the scene behind the texts
  engine::Ref<engine::RectTransform> tripleCashContainer;
  engine::Ref<engine::RectTransform> marchingAnts;  // the ring that turns in the offer
  engine::Ref<engine::TextLabel> tripleCashValueLabel;
  engine::Ref<engine::TextLabel> totalCashValueLabel;  // the cash without the offer
  engine::Ref<KovraButton> buttonWatchTripleCashAds;
  engine::Ref<KovraButton> buttonMissOut;
  engine::Ref<KovraButton> buttonContinueAfterAd;
  engine::Shared<ChallengeInfo> challengeData;  // null unless the race was a challenge
  bool isLeaving = false;
  bool hasConsideredAd = false;     // the screen shows or offers one advert at most
  bool hasRetriedAdReward = false;  // the request for the reward is repeated only once
};

}  // namespace UI
