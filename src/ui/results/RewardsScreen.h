#pragma once
#include <string>
#include <vector>
#include "engine/core/Static.h"
#include "engine/interface/Graphics.h"
#include "game/data/cars/DCar.h"
#include "game/meta/cases/PendingRewards.h"
#include "game/meta/cases/RewardData.h"
#include "toolkit/framework/HomeHistoryTag.h"
#include "toolkit/framework/UIModuleGroup.h"
#include "toolkit/framework/UIScreenBase.h"
#include "ui/cases/CaseAnimation.h"

class DServerCall;
class CaseOpeningModule;
class SlotCaseModule;
namespace UI {
class LevelUpModule;
}

// Shows pending rewards one after another: the contents of an opened case, a new level, further cases. PendingRewards holds them,
// and the screen to open afterwards.
class RewardsScreen : public UIScreenBase {
 public:
  RewardsScreen() { screenType = UIScreenType::Rewards; }

  static void Track(const std::vector<std::string>& pressed);  // for analytics

  void ProcessPendingRewards();  // shows the next reward, or leaves if there is none
  void SendRewardDataToModule();

  void HandleBackButton() override;  // shows the next card; the last one needs a tap
  void HandleNextButton() override;
  engine::Routine OnScreenOpen() override;
  engine::Routine OnScreenClose() override;
  void AtCreation() override;
  void EachFrame() override;
  void Declare(engine::Declaration& d) override;

  // ---- not called by the game yet
  static bool IsRewardScreenOpen() { return isOpen; }

 private:
  static engine::Static<bool> isOpen;
  enum class RewardKind { OpenedCase, Level, InstantCase, RaceCase, Nothing };  // OpenedCase: the contents of an opened case
  static RewardKind NextReward();

  engine::Routine BeginWhenVisible();
  void OnRewardAdded();
  void OnRewardsSent(Row<DServerCall>, int);
  void OnMiscDataSent(Row<DServerCall>, int);
  static void RegisterNewCars(std::vector<Row<DCar>> cars);  // to be revealed afterwards
  void ShowPendingCase();
  void GoToScreen();
  static void GoToHomeTab(const HomeHistoryTag& tab);
  static void GoToTarget();

  engine::Ref<engine::RawImage> caseImage;  // shows the rendered case
  engine::Ref<CaseOpeningModule> caseOpeningModule;
  engine::Ref<SlotCaseModule> slotCaseModule;
  engine::Ref<UI::LevelUpModule> levelUpModule;
  engine::Ref<CaseAnimation> caseAnimation;
  bool hasBegun = false;                          // the first reward has been shown
  engine::Shared<RewardData> unconfirmedRewards;  // null once the server has received the rewards
  bool tryingToContinue = false;                  // the player waits for the server to receive them
};
