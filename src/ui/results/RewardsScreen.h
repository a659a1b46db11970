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

  // Reports a press to analytics. pressed: names of the button, such as {"Continue"}
  static void Track(const std::vector<std::string>& pressed);

  // Shows the contents of the case that has just been opened, and sends them to the server. Leaves the screen if there are none.
  void SendRewardDataToModule();

  void HandleNextButton() override;  // continues with the next reward as soon as the server has received the present one
  void HandleBackButton() override;  // shows the next card; the last one needs a tap
  engine::Routine OnScreenOpen() override;
  engine::Routine OnScreenClose() override;
  void AtCreation() override;
  void EachFrame() override;
  void Declare(engine::Declaration& d) override;

  // ---- called only by tests yet
  static bool IsRewardScreenOpen() { return isOpen; }

 private:
  // ---- one reward after another
  enum class RewardKind {
    OpenedCase,   // the contents of a case that is open already
    Level,        // a new level
    InstantCase,  // a case that is opened at once
    RaceCase,     // a case that was won in a race while all slots were full
    Nothing
  };
  static RewardKind NextReward();
  engine::Routine BeginWhenVisible();
  void OnRewardAdded();          // called when PendingRewards gets more rewards
  void ProcessPendingRewards();  // shows the next reward, or leaves if there is none
  void ShowInstantCase();
  void ShowRaceCase();

  // ---- telling the server what the player has won. The screen also continues after an error.
  using Rewards = engine::Shared<RewardData>;
  void SendRewards(const Rewards& rewards);
  void SendStatisticsAndMissions(const Rewards& rewards);  // the rewards may have changed them
  void OnAllSent(const Rewards& rewards);
  static void RegisterNewCars(std::vector<Row<DCar>> cars);  // the cars will be revealed after the rewards

  // ---- leaving
  void GoToScreen();  // chooses the next screen
  static void GoToHomeTab(const HomeHistoryTag& tab);
  static void GoToTarget();

  // ---- set by the template
  engine::Ref<engine::RawImage> caseImage;  // shows the rendered case
  engine::Ref<CaseOpeningModule> caseOpeningModule;
  engine::Ref<SlotCaseModule> slotCaseModule;
  engine::Ref<UI::LevelUpModule> levelUpModule;

  // ---- state
  static engine::Static<bool> isOpen;
  engine::Ref<CaseAnimation> caseAnimation;
  bool hasBegun = false;          // the first reward has been shown
  Rewards unconfirmedRewards;     // the present rewards, until the server has received them; then null
  bool tryingToContinue = false;  // the player has pressed "next", and waits until the server has received the rewards
};
