#pragma once
#include <string>
#include "core/UnbiasedTime.h"
#include "engine/core/Assets.h"
#include "engine/storage/Files.h"
#include "game/data/sheets/common/SlotCases.h"
#include "game/profile/UserCaseData.h"
#include "game/profile/server/ServerSettings.h"
#include "server/GameServer.h"
#include "tests/ServerAnswers.h"
#include "tests/toolkit/framework/Interface.h"
#include "ui/cases/CaseSlot.h"
#include "ui/results/GameEndScreen.h"
#include "ui/results/RewardsScreen.h"

// A player who wins cases, puts them in slots and opens them. Call SignIn() first.
struct CaseOwner : Interface {
  static UserCaseData& Cases() { return Storage::User().CaseData(); }
  static void Win(Row<DCase> wonCase) {
    AwaitSuccess([&](auto answer) { Cases().SetCaseAsPending(wonCase, answer); });
  }
  static void Win(Row<DCase> wonCase, const std::string& league) {  // as the prize of a versus league
    AwaitSuccess([&](auto answer) { Cases().SetCaseAsPending(wonCase, league, answer); });
  }
  static void Win(eCaseType type) {  // the next case of this type
    AwaitSuccess([&](auto answer) { Cases().SetCaseAsPending(type, answer); });
  }
  static void PutNextCaseInSlot() {
    const auto next = Cases().GetNextPendingSlotCase();
    ASSERT_TRUE(next);
    AwaitSuccess([&](auto answer) { Cases().SetCaseInSlot(next, answer); });
  }
  static void FillSlots() {  // with any kind of case
    for (int i = 0; i < UserCaseData::CaseSlotsMax; ++i) {
      Win(Data_Common::SlotCases().Rare());
      PutNextCaseInSlot();
    }
  }
  static constexpr int64_t secondsPerDay = 24 * 3600;
  static void SetTime(int64_t ticks) { UnbiasedTime::ApplyCustomTimeOffset(ticks); }  // sets the game's clock, not the server's
  static void StartUnlocking(int slot) {
    AwaitSuccess([=](auto answer) { Cases().ActivateCaseSlot(slot, answer); });
  }
  // Uses the game's own template for a screen, instead of the simple test screen that Interface provides.
  static void UseRealTemplate(const std::string& path) {
    engine::Templates::SetText(path, engine::ReadAsset("templates/" + path + ".json"));
  }
  static engine::Ref<RewardsScreen> OpenRewardsScreen() {  // in the same way as the end of a race does
    UI::GameEndScreen::GoToNextScreen();
    EXPECT_TRUE(world::Await([] { return RewardsScreen::IsRewardScreenOpen() && !UIScreenManager::Transitioning(); }));
    return UIScreenManager::GetCurrentScreenInstance<RewardsScreen>();
  }
};

// Uses a game server whose time can pass, and which accepts any case as won.
struct CaseOwnerWhoWaits : CaseOwner {
  server::GameServer server;
  CaseOwnerWhoWaits() {
    server.TrustPlayers();
    server.Start(0, engine::Files::DataFolder());
    Storage::ServerSettings().SetServerURL(server.Address());
    SignIn();
  }
  void PassADay() {
    server.PassTime(secondsPerDay);
    SetTime(UnbiasedTime::Now() + secondsPerDay * engine::Clock::TicksPerSecond);
  }
};
