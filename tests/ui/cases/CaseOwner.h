#pragma once
#include <string>
#include "core/UnbiasedTime.h"
#include "engine/core/Assets.h"
#include "engine/storage/Files.h"
#include "game/data/sheets/common/SlotCases.h"
#include "game/profile/UserCaseData.h"
#include "game/profile/UserInventoryData.h"
#include "game/profile/server/ServerSettings.h"
#include "server/GameServer.h"
#include "tests/ServerAnswers.h"
#include "tests/toolkit/framework/Interface.h"
#include "ui/cases/CaseSlot.h"

// A player who wins cases, puts them in slots and opens them. Call SignIn() first. Slots are counted from 0.
struct CaseOwner : Interface {
  static UserCaseData& Cases() { return Storage::User().CaseData(); }

  // ---- winning a case
  static void Win(Row<DCase> wonCase) {
    AwaitSuccess([&](auto answer) { Cases().SetCaseAsPending(wonCase, answer); });
  }
  static void Win(Row<DCase> wonCase, const std::string& league) {  // as the prize of a versus league
    AwaitSuccess([&](auto answer) { Cases().SetCaseAsPending(wonCase, league, answer); });
  }
  static void Win(eCaseType type) {  // the next case of this type
    AwaitSuccess([&](auto answer) { Cases().SetCaseAsPending(type, answer); });
  }

  // ---- slots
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
  static void StartUnlocking(int slot) {
    AwaitSuccess([=](auto answer) { Cases().ActivateCaseSlot(slot, answer); });
  }
  engine::Ref<CaseSlot> ShowSlot(int index) {  // adds a view of the slot to the screen
    const engine::Ref<CaseSlot> slot = Create<CaseSlot>("home/case-slot");
    slot->SetSlot(index);
    world::Frames(2);
    return slot;
  }

  // ---- anything else
  static void SetTime(int64_t ticks) { UnbiasedTime::ApplyCustomTimeOffset(ticks); }  // sets the game's clock, not the server's
  static void ChangeGold(int change) {
    AwaitSuccess([=](auto answer) { Storage::User().InventoryData().ChangeCurrencyAmount(eCurrencyType::Gold, change, answer); });
  }
  // Uses the game's own template for a screen, instead of the simple test screen that Interface provides.
  static void UseRealTemplate(const std::string& path) {
    engine::Templates::SetText(path, engine::ReadAsset("templates/" + path + ".json"));
  }
};

// All slots are full, and the case in slot 0 is unlocking.
struct UnlockingCase : CaseOwner {
  UnlockingCase() {
    SignIn();
    FillSlots();
    StartUnlocking(0);
  }
  static void FinishUnlocking() {
    constexpr int64_t second = engine::Clock::TicksPerSecond;  // the time that SetTime sets may be up to a second too early
    SetTime(Cases().GetTimeWhenSlotClaimable(0) + second);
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
    constexpr int64_t secondsPerDay = 24 * 3600;
    server.PassTime(secondsPerDay);
    SetTime(UnbiasedTime::Now() + secondsPerDay * engine::Clock::TicksPerSecond);
  }
};
