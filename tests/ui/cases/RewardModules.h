#pragma once
#include "engine/core/Assets.h"
#include "engine/storage/Resources.h"
#include "game/data/sheets/cars/car.h"
#include "game/data/sheets/common/CurrencyRewards.h"
#include "tests/toolkit/framework/Interface.h"
#include "ui/cases/CaseOpeningModule.h"

// The rewards screen, not opened by the screen manager: tests open its modules directly.
struct RewardModules : Interface {
  engine::Ref<engine::SceneObject> screen;
  engine::Ref<CaseAnimation> caseStage = CaseAnimation::Create();  // the scene in which cases are opened

  RewardModules() {
    // The game's own template, instead of the simple test screen that Interface provides
    engine::Templates::SetText("screens/RewardsScreen", engine::ReadAsset("templates/screens/RewardsScreen.json"));
    screen = engine::Templates::Make("screens/RewardsScreen", root->Child("Canvas"));
  }

  // Returns the module with this name, and connects it to the scene.
  template <class T> engine::Ref<T> Module(const char* name) {
    const engine::Ref<T> module = screen->Child(name)->Get<T>();
    module->SetCaseAnimation(caseStage);
    return module;
  }
  bool Shows(const char* name) const { return screen->FindDescendant(name)->IsActive(); }

  // ---- opening a case
  engine::Ref<CaseOpeningModule> OpenCase(const engine::Shared<RewardData>& rewards) {
    const engine::Ref<CaseOpeningModule> module = Module<CaseOpeningModule>("CaseOpeningModule");
    module->SetData(rewards, /*bonus=*/nullptr);
    module->SetVisible(true, Transition::Instant);
    return module;
  }
  // Taps in each frame until the summary shows all cards side by side.
  void TapToTheSummary(engine::Ref<CaseOpeningModule> module) const {
    const bool isReached = world::Await([&] {
      module->OnButtonClick();
      return Shows("SummaryContainer");
    });
    ASSERT_TRUE(isReached);
  }

  // ---- rewards
  static Row<DRewardable> Card(const char* car) { return Data_Cars::car().Item(car).Get(); }
  static Row<DRewardable> Cash() { return Data_Common::CurrencyRewards().Cash().Get(); }
  static engine::Shared<RewardData> CashReward() {
    const auto rewards = engine::MakeShared<RewardData>();
    rewards->AddRewards(Cash(), /*amount=*/500);
    return rewards;
  }
  static engine::Shared<RewardData> ManyCards() {
    const auto rewards = engine::MakeShared<RewardData>();
    for (const char* car : {"mini", "civic", "escort", "fordGT", "challengersrt", "daytona2017"})
      rewards->AddRewards(Card(car), /*amount=*/3);
    return rewards;
  }
};
