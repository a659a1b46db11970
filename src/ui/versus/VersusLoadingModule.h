#pragma once
#include "game/profile/server/DServerCall.h"
#include "toolkit/framework/Haste.h"
#include "toolkit/framework/UIModule.h"

class UIPopupBase;
class VersusInfo;

class VersusEnvironmentManager;
class VersusInfoItem;
class VersusTierIcon;
class UserCarData;

// Between the choice of a car and a versus race: looks for opponents, again and again if it must, lets them drive in, each with a
// card, and starts the race.
class VersusLoadingModule : public UIModule {
 public:
  static constexpr float MaxFindOpponentsRetryDelay = 10;  // s
  void EachFrame() override;
  void AtCreation() override;
  void AtEnable() override;
  void AtDisable() override;
  void Declare(engine::Declaration& d) override;
  void OnBackPressed();  // as long as the race doesn't load

 protected:
  void OnOpen() override;
  void OnClose() override;

 private:
  void ShowPlayer();
  engine::Routine SetUp();
  void OnShapeChanged(bool isPortrait);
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
  engine::Routine BringIn();  // cars and cards, one after the other
  void PlaceRows();           // each below its car

  engine::Shared<VersusInfo> mVersusInfo;
  engine::Shared<UserCarData> mPlayerCarData;  // none: the race lends one
  engine::Ref<VersusEnvironmentManager> mVersusEnvironment;
  engine::Ref<VersusTierIcon> m_LeagueTierIcon;
  engine::Ref<engine::TextLabel> m_StateText;
  engine::Ref<engine::SceneObject> m_BackButton;
  engine::Ref<VersusInfoItem> m_PlayerItem, m_landscapePlayerItem, m_OpponentItemTemplate, m_landscapeItemTemplate;
  engine::Ref<engine::RawImage> m_CarImage;                             // the player's, on an upright screen
  std::vector<engine::Ref<VersusInfoItem>> mOpponentItems, mUserItems;  // upright; wide
  engine::Ref<engine::RunningRoutine> mSetUp, mStartRace;
  Haste haste;                         // a touch has all of them drive in at once
  float mFindOpponentsRetryDelay = 0;  // s
  bool mFindingOpponents = false;
};
