// The player's cases: winning, opening and buying them. CaseContentsTest.cpp covers what they contain.
#include "core/UnbiasedTime.h"
#include "game/data/sheets/cars/car.h"
#include "game/data/sheets/common/CurrencyRewards.h"
#include "game/data/sheets/common/InstantCases.h"
#include "game/data/sheets/common/MissionCaseOrder.h"
#include "game/data/sheets/common/ServerCalls.h"
#include "game/data/sheets/common/SlotCaseOrder.h"
#include "game/data/sheets/common/SlotCases.h"
#include "game/data/store/DCurrency.h"
#include "game/data/versus/DVersusLeague.h"
#include "game/meta/cases/RewardData.h"
#include "game/profile/AlertsManager.h"
#include "game/profile/UserCaseData.h"
#include "game/profile/UserInventoryData.h"
#include "game/profile/server/ErrorCode.h"
#include "tests/profile/Player.h"

using engine::ReadJson;
using Callback = delegateLoaded;

namespace {
// Slot 2 is still being opened, slot 3 can be claimed, slot 4 hasn't been activated; one case is waiting for a slot, another can be
// opened immediately.
constexpr const char* someCases = R"({"slotCaseCount": 205, "missionCaseCount": 3,
  "cases": [{"empty": 1},
            {"caseID": "Rare", "caseType": "rare", "available": 1800003600},
            {"slotNumber": 3, "caseType": "Epic", "available": 1799999999},
            {"caseID": "Common", "caseType": "Common", "caseLeague": "Versus_1v1_League02", "available": 0}],
  "pendingCases": {"p1": {"caseID": "Missions_Rare", "type": "MissionsStar", "category": "instant"},
                   "p2": {"type": "Uncommon", "category": "slot"}}})";

struct Cases : Player {
  static UserCaseData& cases() { return user().CaseData(); }
  Cases() { Start(existingPlayer); }
  // Has the server send this in its answer to another call.
  void Receive(const char* json) {
    Answer("caseSetPending", json);
    AwaitAnswer([](auto callback) { cases().SetCaseAsPending(eCaseType::Rare, callback); });
    Answer("caseSetPending", "{}");
    server.Calls();
  }
  // Has the game call caseGetAll, and parse the answer as specified.
  static void CallAndParse(const std::function<void(Row<DServerCall> item, int error)>& parse) {
    AwaitAnswer([&](auto callback) {
      const Row<DServerCall> call = Data_Common::ServerCalls().caseGetAll();
      call->Call(engine::Value::List{}, engine::Then([=](Row<DServerCall> item, int error) {
        parse(item, error);
        callback(item, error);
      }));
    });
  }
  // Returns each slot's case, with "…" while it is being opened, and "!" once it can be claimed.
  static std::string Slots() {
    std::string text;
    for (int i = 0; i < 4; ++i) {
      const auto held = cases().GetSlotCase(i);
      text += held ? held->Case->id : "-";
      if (cases().IsSlotClaimable(i)) text += "!";
      else if (cases().IsSlotActive(i)) text += "…";
      text += " ";
    }
    return text;
  }
};
}  // namespace

TEST_F(Cases, ComeFromTheServerAndAreStoredLocally) {
  Receive(someCases);
  for (const char* source : {"from the server", "from the local cache"}) {
    SCOPED_TRACE(source);
    EXPECT_EQ(Slots(), "- Rare… Epic! Common ");
    EXPECT_EQ(cases().NumberOfFilledSlots(), 3);
    EXPECT_TRUE(cases().IsAnySlotCaseClaimable());
    EXPECT_FALSE(cases().AreAllActiveSlotsClaimable());
    EXPECT_EQ(cases().GetSlotCase(3)->CaseLeague->id, "Versus_1v1_League02");
    EXPECT_EQ(cases().GetNextPendingInstantCase()->Case, Data_Common::InstantCases().Missions_Rare());
    EXPECT_EQ(cases().GetNextPendingSlotCase()->PendingID, "p2");
    EXPECT_EQ(cases().GetNextSlotCaseType(), Data_Common::SlotCaseOrder().Item(5)->caseType);
    EXPECT_EQ(cases().GetNextMissionCase(), Data_Common::MissionCaseOrder().Item(3)->missionCase);
    cases().LoadLocalCache();
  }
}

TEST_F(Cases, AnAnswerOnlyChangesTheCasesThatItMentions) {
  Receive(someCases);
  Receive(R"({"cases": [{"slotNumber": 2, "caseID": "Rare", "caseType": "Rare", "available": 1799999999}, {}]})");
  EXPECT_EQ(Slots(), "- - Epic! Common ") << "an empty entry empties the slot of its place";
  Receive(R"({"cases": [{"slotNumber": 4, "caseType": "Epic", "available": 0}]})");
  EXPECT_EQ(Slots(), "- - Epic! Epic ") << "slots that the answer doesn't mention keep their cases";
  Receive(R"({"pendingCases": {"p3": {"type": "Rare", "category": "slot"}}})");
  EXPECT_TRUE(Storage::Has("pending_type_p3"));
  EXPECT_FALSE(Storage::Has("pending_type_p1")) << "only cases that are still pending are stored";
  cases().DeleteLocalCache();
  EXPECT_EQ(Slots(), "- - - - ");
  EXPECT_FALSE(cases().AreAnySlotCasesPending());
  EXPECT_FALSE(cases().AreAnyInstantCasesPending());
}

TEST_F(Cases, AreAnnouncedOnceTheyAreReady) {
  constexpr int64_t now = 1'800'000'000;
  for (const int64_t openTime : {now + 3600, now - 1}) {
    Receive((R"({"cases": [{"slotNumber": 1, "caseType": "Epic", "available": )" + std::to_string(openTime) + "}]}").c_str());
    EXPECT_EQ(AlertsManager::CanShowAlert(AlertType::Cases_SlotCaseReady), openTime < now) << Slots();
  }
}

TEST_F(Cases, AreReadyAsSoonAsTheirTimeIsOver) {
  Receive(someCases);
  const int64_t now = engine::Clock::UtcTicks(), left = cases().GetTimeWhenSlotClaimable(1) - UnbiasedTime::Now();
  for (const int64_t passed : {left - 1, left}) {
    engine::Clock::SetUtcTicks(now + passed);
    EXPECT_EQ(cases().IsSlotClaimable(1), passed == left);
  }
}

TEST_F(Cases, AreRequestedWithTheirTypeAndCategory) {
  Receive(someCases);
  const auto next = DCase::GetCase(cases().GetNextSlotCaseType());
  const struct {
    std::function<void(const Callback&)> request;
    const char* parameters;
  } requests[] = {{[](auto c) { cases().SetCaseAsPending(eCaseType::Epic, "Versus_1v1_League02", c); },
                      R"({"caseID": "Epic", "caseType": "Epic", "caseCategory": "slot", "caseLeague": "Versus_1v1_League02"})"},
      {[](auto c) { cases().SetCaseAsPending(Data_Common::InstantCases().Missions_Epic(), c); },
          R"({"caseID": "Missions_Epic", "caseType": "MissionsStar", "caseCategory": "instant"})"},
      {[](auto c) { cases().GetCaseFromServer(Data_Common::SlotCases().Rare(), eCurrencyType::Gold, 40, c); },
          R"({"caseID": "Rare", "caseType": "Rare", "caseCategory": "slot", "caseLeague": null, "items": {"c_Gold": -40}})"},
      {[](auto c) { cases().SetMissionCaseAsPending(c); },
          R"({"caseID": "Missions_Rare", "caseType": "MissionsStar", "caseCategory": "instant", "items": {"c_Star": -150}})"}};
  for (auto& [request, parameters] : requests) {
    EXPECT_EQ(AwaitAnswer(request), ErrorCode::SUCCESS);
    const Value sent = Sent("caseSetPending"), expected = ReadJson(parameters);
    for (auto& [key, value] : expected.AsMap()) EXPECT_EQ(sent[key], value) << key << " of " << parameters;
  }
  AwaitAnswer([](auto c) { cases().SetCaseAsPending(eCaseType::Mystery, c); });
  EXPECT_EQ(Sent("caseSetPending")["caseID"].AsText(), next->id);
  AwaitAnswer([](auto c) { cases().SetCaseAsPending(eCaseType::Legendary, c); });
  EXPECT_EQ(Sent("caseSetPending")["caseID"].AsText(), "Legendary");
}

TEST_F(Cases, InvalidRequestsAreNotSent) {
  Receive(someCases);
  const struct {
    std::function<void(const Callback&)> request;
    int error;
  } invalidRequests[] = {{[](auto c) { cases().AttemptToClaimSlot(4, c); }, ErrorCode::CASE_INDEX_INVALID},
      {[](auto c) { cases().AttemptToClaimSlot(0, c); }, ErrorCode::CASE_INDEX_EMPTY},
      {[](auto c) { cases().ActivateCaseSlot(1, c); }, ErrorCode::SLOT_CASE_ALREADY_ACTIVE_SLOT},
      {[](auto c) { cases().ClaimInstantCase(nullptr, c); }, ErrorCode::CASE_INDEX_INVALID}};
  for (auto& [request, error] : invalidRequests) EXPECT_EQ(AwaitAnswer(request), error);
  EXPECT_EQ(server.Calls(), "");
}

TEST_F(Cases, CanBeOpenedEarlyForGold) {
  Receive(someCases);
  Answer("caseClaimSlot", R"({"cases": [{}, {}, {}, {}], "items": {"c_Cash": 900}})");
  EXPECT_EQ(AwaitAnswer([](auto c) { cases().AttemptToClaimSlot(1, c, {.rush = true}); }), ErrorCode::SUCCESS);
  const Value sent = Sent("caseClaimSlot");
  EXPECT_EQ(sent["caseSlotID"].AsInt(), 2);
  EXPECT_EQ(sent["caseID"].AsText(), "Rare");
  EXPECT_EQ(sent["cost"]["c_Gold"].AsInt(), DRewardable::CalculateRushCost(3600 * engine::Clock::TicksPerSecond));
  EXPECT_GE(sent["items"]["c_Cash"].AsInt(), 1000);
  EXPECT_TRUE(cases().HasGeneratedCaseRewards());
  EXPECT_EQ(user().Cash(), 900);
  EXPECT_EQ(Slots(), "- - - - ");
}

TEST_F(Cases, APendingCaseGoesIntoASlotOnce) {
  Receive(someCases);
  const auto pending = cases().GetNextPendingSlotCase();
  EXPECT_EQ(AwaitAnswer([&](auto c) { cases().SetCaseInSlot(pending, c); }), ErrorCode::SUCCESS);
  EXPECT_EQ(AwaitAnswer([&](auto c) { cases().SetCaseInSlot(pending, c); }), ErrorCode::PENDING_CASE_INVALID_CLEAR);
  EXPECT_FALSE(cases().AreAnySlotCasesPending());
}

TEST_F(Cases, WithoutAFreeSlotAreDiscarded) {
  Receive(
      R"({"cases": [{"caseType": "Rare", "available": 0}, {"caseType": "Rare", "available": 0}, {"caseType": "Rare", "available": 0},
                     {"caseType": "Rare", "available": 0}],
           "pendingCases": {"a": {"type": "Epic"}, "b": {"type": "Epic"}, "c": {"type": "LevelUp"}}})");
  EXPECT_EQ(AwaitAnswer([](auto c) { cases().DiscardExcessSlotCases(c); }), ErrorCode::SUCCESS);
  EXPECT_EQ(server.Calls(), "caseClearPending caseClearPending");
  EXPECT_FALSE(cases().AreAnySlotCasesPending());
  EXPECT_TRUE(cases().AreAnyInstantCasesPending());
}

TEST_F(Cases, AreReloadedIfTheServerHasOthers) {
  Answer("caseGetAll", someCases);
  Refuse("caseActivateSlot", ErrorCode::SLOT_CASE_SLOT_EMPTY);
  Receive(R"({"cases": [{"caseType": "Rare", "available": 0}]})");
  EXPECT_EQ(AwaitAnswer([](auto c) { cases().ActivateCaseSlot(0, c); }), ErrorCode::SLOT_CASE_SLOT_EMPTY);
  EXPECT_TRUE(world::Await([] { return Slots() == "- Rare… Epic! Common "; }));
  for (const char* unreadable : {R"({"cases": [{"caseType": "none such", "available": 0}]})",
           R"({"cases": [{"caseType": "Rare"}]})", R"({"cases": {"a": 1}})"}) {
    cases().DeleteLocalCache();
    Receive(unreadable);
    EXPECT_TRUE(world::Await([] { return Slots() == "- Rare… Epic! Common "; })) << unreadable;
  }
}

TEST_F(Cases, KeepContentsThatTheServerHasChosen) {
  Answer("caseGetAll", R"({"slotCaseCount": 1, "newCase": "new", "pendingCases": {
      "other": {"type": "LevelUp", "contents": {"items": {"c_Cash": 5}}},
      "new": {"type": "StoreCase", "contents": {"items": {"c_Gold": 20, "u_civic": 3}}}}})");
  CallAndParse([](Row<DServerCall> item, int error) { cases().ParseNewServerCasesData(item, error); });
  const auto newCase = cases().GeneratedCase();
  ASSERT_TRUE(newCase);
  ASSERT_EQ(newCase->PendingID, "new");
  EXPECT_EQ(newCase->GeneratedRewardData->AllRewards().at(Data_Cars::car().civic()), 3);

  const auto expectOtherCase = [] {
    const auto pending = cases().GetNextPendingInstantCase();
    ASSERT_TRUE(pending);
    ASSERT_EQ(pending->PendingID, "other");
    ASSERT_TRUE(pending->GeneratedRewardData);
    EXPECT_EQ(pending->GeneratedRewardData->GetCurrenyReward("Cash"), 5);
  };
  {
    SCOPED_TRACE("after a restart");
    cases().LoadLocalCache();
    expectOtherCase();
  }
  {
    SCOPED_TRACE("repeated in the answer to another call");
    Receive(R"({"pendingCases": {"other": {"type": "LevelUp", "category": "instant", "contents": {"items": {"c_Cash": 5}}}}})");
    expectOtherCase();
  }
  EXPECT_EQ(AwaitAnswer([&](auto c) { cases().ClaimInstantCase(newCase, c); }), ErrorCode::SUCCESS);
  EXPECT_EQ(Sent("caseOpenPending")["pendingCaseID"].AsText(), "new") << "the server opens a case whose contents it has chosen";
}

// ---- mission cases, which cost stars

TEST_F(Cases, StarCasesNeedEnoughStars) {
  const int cost = cases().GetNextMissionCaseStars();
  for (const int stars : {cost - 1, cost}) {
    user().InventoryData().ParseItem(Data_Common::CurrencyRewards().Star(), stars);
    EXPECT_EQ(cases().IsMissionCaseClaimable(), stars == cost);
  }
}

TEST_F(Cases, TheLastStarCaseIsRepeated) {
  const auto& order = Data_Common::MissionCaseOrder();
  const auto next = [&](int claimed) {
    Receive(("{\"missionCaseCount\": " + std::to_string(claimed) + "}").c_str());
    return cases().GetNextMissionCase();
  };
  EXPECT_EQ(next(0), order.Item(0)->missionCase);
  EXPECT_EQ(next(order.Length()), order.Item(order.Length() - 1)->missionCase);
}

// The session ends while a case is being opened, and the callback is never called.
TEST_F(Cases, CanBeOpenedAgainInTheNextSession) {
  Receive(someCases);
  Refuse("caseClaimSlot", ErrorCode::ACCOUNT_NOT_LOGGEDIN);
  const Callback neverCalled(this, [](Row<DServerCall>, int) { ADD_FAILURE() << "the game itself has reacted"; });
  cases().AttemptToClaimSlot(2, neverCalled);
  EXPECT_TRUE(world::Await([] { return Data_Common::ServerCalls().caseClaimSlot()->CanStartCall(); }));
  EXPECT_TRUE(cases().HasGeneratedCaseRewards());
  Start(existingPlayer);
  EXPECT_FALSE(cases().HasGeneratedCaseRewards());
}

TEST_F(Cases, TolerateANegativeCount) {
  Receive(R"({"slotCaseCount": -7})");
  EXPECT_TRUE(cases().GetNextSlotCaseType() != eCaseType::None) << "each race needs the next case, so there must always be one";
}

// ---- contents chosen by the server

TEST_F(Cases, ABoughtOneIsOpenedImmediately) {
  Receive(someCases);
  Answer("caseGetAll", R"({"caseItems": {"c_Cash": 50}, "caseID": "Store_Rare"})");
  CallAndParse([](Row<DServerCall> item, int error) { cases().ParseStoreGeneratedCasesData(item, error); });
  EXPECT_EQ(cases().GeneratedCase()->Case, Data_Common::InstantCases().Store_Rare());
  EXPECT_EQ(cases().GetNextPendingInstantCase(), cases().GeneratedCase());
}

TEST_F(Cases, OneThatTheServerHasOpenedInItsSlotIsShownAndCleared) {
  Receive(someCases);
  Answer("caseGetAll", R"({"openedCaseID": 4, "cases": [{"slotNumber": 1, "empty": 1},
      {"slotNumber": 4, "caseID": "Epic", "caseType": "Epic", "contents": {"items": {"c_Cash": 70}}}]})");
  CallAndParse(
      [](Row<DServerCall> item, int) { cases().ParseStoreSlotGeneratedCasesData(item, ErrorCode::SLOT_CASE_ALREADY_OPENED); });
  EXPECT_EQ(Slots(), "- Rare… Epic! Epic ") << "the other slots keep their cases";
  EXPECT_TRUE(cases().HasGeneratedCaseRewards());
  EXPECT_EQ(cases().GeneratedCase(), cases().GetSlotCase(3));
  EXPECT_TRUE(world::Await([&] { return Sent("caseClearSlot")["caseSlotID"].AsInt() == 4; }));
}

TEST_F(Cases, DelayedOnesStayHiddenUntilTheServerReportsThemAgain) {
  Answer("caseGetAll", R"({"pendingCases": {"m": {"type": "LevelUp", "contents": {"items": {"c_Cash": 5}}}}})");
  CallAndParse([](Row<DServerCall> item, int error) { cases().ParseNewServerCasesData(item, error, true); });
  EXPECT_EQ(cases().PendingDelayedCases(), 1);
  EXPECT_FALSE(cases().AreAnyInstantCasesPending());
  cases().LoadLocalCache();
  EXPECT_FALSE(cases().AreAnyInstantCasesPending()) << "a restart has revealed the case";
  EXPECT_THAT(Storage::GetArray<std::string>("pendingDelayedCases"), testing::ElementsAre("m"));
}
