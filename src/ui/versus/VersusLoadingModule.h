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

// The page between car selection and versus race: searches for opponents with retries, introduces them with their cars, and starts
// the race.
class VersusLoadingModule : public UIModule {
 public:
  static constexpr float MaxFindOpponentsRetryDelay = 10;  // s
  void EachFrame() override;
  void AtCreation() override;
  void AtEnable() override;
  void AtDisable() override;
  void Declare(engine::Declaration& d) override;
  void OnBackPressed();  // no-op once the race is loading

 protected:
  void OnOpen() override;
  void OnClose() override;

 private:
  void ShowPlayer();
  engine::Routine SetUp();
  void OnOrientationChanged(bool isPortrait);
  void Leave();  // back to the race list

  // ---- the search
  void StartFindingOpponents();
  engine::Routine FindOpponents(float delay);
  void OnFindOpponentsResponse(Row<DServerCall> item, int error);
  void OnOpponentSearchRetry(engine::Ref<UIPopupBase> popup);
  void AskToRetry();

  // ---- the race
  void StopRaceStartup();
  engine::Routine StartRace();
  engine::Routine IntroduceDrivers();                                    // cars and cards, one after another
  std::vector<engine::Ref<engine::RunningRoutine>> StartBuildingCars();  // the player's first, then those of the opponents
  void AddCards(const OpponentLeaderboardData& opponent);
  void RevealOpponent(size_t opponentIndex);
  void PlaceRows();  // positions each card below its car

  engine::Shared<VersusInfo> mVersusInfo;
  engine::Shared<UserCarData> mPlayerCarData;  // null if the race provides the car
  engine::Ref<VersusEnvironmentManager> mVersusEnvironment;
  engine::Ref<VersusTierIcon> m_LeagueTierIcon;
  engine::Ref<engine::TextLabel> m_StateText;
  engine::Ref<engine::SceneObject> m_BackButton;
  engine::Ref<VersusInfoItem> m_PlayerItem;
  engine::Ref<VersusInfoItem> m_landscapePlayerItem;
  engine::Ref<VersusInfoItem> m_OpponentItemTemplate;
  engine::Ref<VersusInfoItem> m_landscapeItemTemplate;
  engine::Ref<engine::RawImage> m_CarImage;  // the player's car, for portrait
  // The opponents' cards
  std::vector<engine::Ref<VersusInfoItem>> mOpponentItems;  // for portrait
  std::vector<engine::Ref<VersusInfoItem>> mUserItems;      // for landscape
  engine::Ref<engine::RunningRoutine> mSetUp;
  engine::Ref<engine::RunningRoutine> mStartRace;
  SkippableWaits waits;                // a touch skips the pauses between the cars
  float mFindOpponentsRetryDelay = 0;  // s
  bool mFindingOpponents = false;
};
