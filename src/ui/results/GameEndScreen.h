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
  // Called when the race result has been sent, whatever the server has answered. racers: in finishing order.
  static void OpenGameOver(StatsTrackingManager& stats, const Cars& racers, Car player, bool didPlayerCrash);

  // ---- the race, while the screen is open; set by OpenGameOver
  static engine::Static<StatsTrackingManager*> StatsFromRace;
  static engine::Static<Cars> Racers;
  static engine::Static<Car> Player;
  static engine::Static<bool> DidPlayerCrash;  // true if the player has wrecked the car or quit
  static bool DidRaceContainGhosts();
  static bool DidRaceContainAI();
  static bool RaceWasPositionBased();  // the results show the player's place

  // Called by the buttons in GameEndScreen.json. "Continue" goes through these steps, some of which need another press:
  //   HandleNextButton  shows an advert, or offers one for more cash
  //   DoNextButton      shows the next line of the dialogue
  //   FinishedRaceEnd   lets a tutorial choose the next screen, or calls GoToNextScreen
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

  // ---- leaving
  void DoNextButton();
  void FinishedRaceEnd();
  void ShowContinueButton();
  static bool GoToRewards();                   // false if no rewards are waiting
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
  void SetResultsHidden(bool isHidden);  // the car selection replaces the results while it is open
  void OnRetryPopupClosed() { SetResultsHidden(false); }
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
