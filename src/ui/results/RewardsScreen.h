#pragma once
#include "engine/core/Static.h"
#include "engine/interface/Graphics.h"
#include "game/data/cars/DCar.h"
#include "game/meta/cases/PendingRewards.h"
#include "game/meta/cases/RewardData.h"
#include "toolkit/framework/UIModuleGroup.h"
#include "toolkit/framework/UIScreenBase.h"
#include "ui/cases/CaseAnimation.h"

class DServerCall;
class CaseOpeningModule;
class SlotCaseModule;
namespace UI {
class LevelUpModule;
}

// Shows what the player has won and not seen, one thing after another: the contents of an opened case, a new level, cases that
// wait. PendingRewards says what there is, and where to go afterwards.
class RewardsScreen : public UIScreenBase {
 public:
  RewardsScreen() { screenType = UIScreenType::Rewards; }

  static bool IsRewardScreenOpen() { return isOpen; }
  static void Track(const std::vector<std::string>& pressed);  // for analytics

  void ProcessPendingRewards();  // the next thing
  void SendRewardDataToModule();
  engine::Ref<CaseAnimation> Presenter() const { return caseAnimation; }

  void HandleBackButton() override;  // the next card; the last one waits for a tap
  void HandleNextButton() override;
  engine::Routine OnScreenOpen() override;
  engine::Routine OnScreenClose() override;
  void AtCreation() override;
  void EachFrame() override;
  void Declare(engine::Declaration& d) override;

 private:
  static engine::Static<bool> isOpen;
  enum class Next { Opened, Level, InstantCase, RaceCase, Nothing };  // the rewards of a case that is open, a new level …
  static Next NextReward();

  engine::Routine BeginOnceSeen();
  void OnMore();
  void OnRewardsSent(Row<DServerCall>, int);
  void OnMiscDataSent(Row<DServerCall>, int);
  static void RegisterNewCars(std::vector<Row<DCar>> cars);  // to be revealed afterwards
  void ShowPendingCase();
  void GoToScreen();

  engine::Ref<engine::RawImage> caseImage;  // the hall of the cases
  engine::Ref<CaseOpeningModule> caseOpeningModule;
  engine::Ref<SlotCaseModule> slotCaseModule;
  engine::Ref<UI::LevelUpModule> levelUpModule;
  engine::Ref<CaseAnimation> caseAnimation;
  bool hasBegun = false;               // to show one thing after another
  engine::Shared<RewardData> sending;  // until the server has it
  bool tryingToContinue = false;       // as soon as it does
};
