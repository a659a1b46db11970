#pragma once
#include <vector>
#include "game/profile/server/DServerCall.h"
#include "toolkit/framework/SkippableWaits.h"
#include "toolkit/framework/UIModule.h"

class OpponentLeaderboardData;
class UIPopupBase;
class UserCarData;
class VersusEnvironmentManager;
class VersusInfo;
class VersusInfoItem;
class VersusTierIcon;

// The page between car selection and versus race. It goes through these steps:
//   1. PlayOpening    shows the player in the hall
//   2. FindOpponents  sends the last race's result, if necessary, then asks the server for opponents. After a failure, it starts
//                     again, or the player leaves.
//   3. StartRace      introduces the drivers with their cars, then starts the race
class VersusLoadingModule : public UIModule {
 public:
  static constexpr float MaxFindOpponentsRetryDelay = 10;  // s; longest pause before another search
  void EachFrame() override;
  void AtCreation() override;
  void AtEnable() override;
  void AtDisable() override;
  void Declare(engine::Declaration& d) override;
  void OnBackPressed();  // no-op while the back button is hidden: in the first tutorials, and once the race is loading

 protected:
  void OnOpen() override;
  void OnClose() override;

 private:
  void ShowPlayer();
  engine::Routine PlayOpening();
  void OnOrientationChanged(bool isPortrait);
  void ForgetMission();  // called when the player goes back: the next race doesn't count for the mission that was chosen
  void Leave();          // back to the race list

  // ---- the search
  void StartFindingOpponents();
  engine::Routine FindOpponents();  // waits for mFindOpponentsRetryDelay first
  void OnFindOpponentsResponse(Row<DServerCall> item, int error);
  void AskToRetry();  // the player decides whether to search again or to leave
  void OnOpponentSearchRetry(engine::Ref<UIPopupBase> popup);

  // ---- the race
  void StopRaceStartup();  // also removes the opponents' cards and all cars
  engine::Routine StartRace();
  engine::Routine IntroduceDrivers();                                    // cars and cards, one after another
  std::vector<engine::Ref<engine::RunningRoutine>> StartBuildingCars();  // the player's first, then those of the opponents
  void AddCards(const OpponentLeaderboardData& opponent);                // one for each orientation
  void RevealOpponent(size_t opponentIndex);
  void PlacePortraitCards();  // each card below its car

  engine::Shared<VersusInfo> mVersusInfo;
  engine::Shared<UserCarData> mPlayerCarData;  // null if the race provides the car
  engine::Ref<VersusEnvironmentManager> mVersusEnvironment;
  engine::Ref<VersusTierIcon> m_LeagueTierIcon;
  engine::Ref<engine::TextLabel> m_StateText;
  engine::Ref<engine::SceneObject> m_BackButton;
  engine::Ref<VersusInfoItem> m_PlayerItem;
  engine::Ref<VersusInfoItem> m_landscapePlayerItem;
  engine::Ref<engine::RawImage> m_CarImage;  // the player's car, for portrait
  // Each opponent has a card for portrait and one for landscape: copies of these templates.
  engine::Ref<VersusInfoItem> m_OpponentItemTemplate;
  engine::Ref<VersusInfoItem> m_landscapeItemTemplate;
  std::vector<engine::Ref<VersusInfoItem>> mOpponentItems;  // the opponents' cards in portrait
  std::vector<engine::Ref<VersusInfoItem>> mUserItems;      // the opponents' cards in landscape
  engine::Ref<engine::RunningRoutine> mOpening;
  engine::Ref<engine::RunningRoutine> mStartRace;
  SkippableWaits waits;                // a touch skips the pauses between the cars
  float mFindOpponentsRetryDelay = 0;  // s
  bool mFindingOpponents = false;      // a search is running
};
