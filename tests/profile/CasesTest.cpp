// The player's cases: winning, opening and buying them. CaseContentsTest.cpp covers what they contain.
#include "core/UnbiasedTime.h"
#include "game/data/sheets/common/CurrencyRewards.h"
#include "game/data/sheets/common/InstantCases.h"
#include "game/data/sheets/common/MissionCaseOrder.h"
#include "game/data/sheets/common/SlotCaseOrder.h"
#include "game/data/sheets/common/SlotCases.h"
#include "game/data/store/DCurrency.h"
#include "game/data/versus/DVersusLeague.h"
#include "game/meta/cases/RewardData.h"
#include "game/profile/AlertsManager.h"
#include "game/profile/UserInventoryData.h"
#include "game/profile/server/ErrorCode.h"
#include "tests/profile/Cases.h"

using engine::ReadJson;

// The slots in someCases, as Slots() describes them: the first is empty, a case is being opened ("…"), another can be claimed
// ("!"), and the last one waits.
static constexpr const char* slotsOfSomeCases = "- Rare… Epic! Common ";

TEST_F(Cases, ComeFromTheServerAndAreStoredLocally) {
  Receive(someCases);
  for (const char* source : {"from the server", "from the local cache"}) {
    SCOPED_TRACE(source);
    EXPECT_EQ(Slots(), slotsOfSomeCases);
    EXPECT_EQ(CaseData().NumberOfFilledSlots(), 3);
    EXPECT_TRUE(CaseData().IsAnySlotCaseClaimable());
    EXPECT_FALSE(CaseData().AreAllActiveSlotsClaimable());
    EXPECT_EQ(CaseData().GetSlotCase(waitingSlot)->CaseLeague->id, "Versus_1v1_League02");
    EXPECT_EQ(CaseData().GetNextPendingInstantCase()->Case, Data_Common::InstantCases().Missions_Rare());
    EXPECT_EQ(CaseData().GetNextPendingSlotCase()->PendingID, "p2");
    EXPECT_EQ(CaseData().GetNextSlotCaseType(), Data_Common::SlotCaseOrder().Item(5)->caseType);
    EXPECT_EQ(CaseData().GetNextMissionCase(), Data_Common::MissionCaseOrder().Item(3)->missionCase);
    CaseData().LoadLocalCache();
  }
}

TEST_F(Cases, AnAnswerOnlyChangesTheSlotsThatItMentions) {
  Receive(someCases);
  Receive(R"({"cases": [{"slotNumber": 2, "caseID": "Rare", "caseType": "Rare", "available": 1799999999}, {}]})");
  EXPECT_EQ(Slots(), "- - Epic! Common ") << "an empty entry empties the slot of its place";
  Receive(R"({"cases": [{"slotNumber": 4, "caseType": "Epic", "available": 0}]})");
  EXPECT_EQ(Slots(), "- - Epic! Epic ") << "slots that the answer doesn't mention keep their cases";
}

TEST_F(Cases, AreStoredLocallyOnlyWhileTheyArePending) {
  Receive(someCases);
  EXPECT_TRUE(Storage::Has("pending_type_p1"));
  Receive(R"({"pendingCases": {"p3": {"type": "Rare", "category": "slot"}}})");
  EXPECT_TRUE(Storage::Has("pending_type_p3"));
  EXPECT_FALSE(Storage::Has("pending_type_p1"));
}

TEST_F(Cases, AreForgottenWithTheLocalCache) {
  Receive(someCases);
  CaseData().DeleteLocalCache();
  EXPECT_EQ(Slots(), "- - - - ");
  EXPECT_FALSE(CaseData().AreAnySlotCasesPending());
  EXPECT_FALSE(CaseData().AreAnyInstantCasesPending());
}

TEST_F(Cases, AreAnnouncedOnceTheyAreReady) {
  for (const int64_t openTime : {sessionStart + 3600, sessionStart - 1}) {
    Receive(R"({"cases": [{"slotNumber": 1, "caseType": "Epic", "available": )" + std::to_string(openTime) + "}]}");
    EXPECT_EQ(AlertsManager::CanShowAlert(AlertType::Cases_SlotCaseReady), openTime < sessionStart) << Slots();
  }
}

TEST_F(Cases, AreReadyAsSoonAsTheirTimeIsOver) {
  Receive(someCases);
  const int64_t now = engine::Clock::UtcTicks(), left = CaseData().GetTimeWhenSlotClaimable(openingSlot) - UnbiasedTime::Now();
  for (const int64_t passed : {left - 1, left}) {
    engine::Clock::SetUtcTicks(now + passed);
    EXPECT_EQ(CaseData().IsSlotClaimable(openingSlot), passed == left);
  }
}

TEST_F(Cases, AreRequestedWithTheirTypeAndCategory) {
  Receive(someCases);
  const struct {
    std::function<void(const delegateLoaded&)> request;
    const char* parameters;  // some of the parameters that the game must send
  } requests[] = {
      {.request = [](auto c) { CaseData().SetCaseAsPending(eCaseType::Epic, "Versus_1v1_League02", c); },
          .parameters = R"({"caseID": "Epic", "caseType": "Epic", "caseCategory": "slot", "caseLeague": "Versus_1v1_League02"})"},
      {.request = [](auto c) { CaseData().SetCaseAsPending(eCaseType::Legendary, c); }, .parameters = R"({"caseID": "Legendary"})"},
      {.request = [](auto c) { CaseData().SetCaseAsPending(Data_Common::InstantCases().Missions_Epic(), c); },
          .parameters = R"({"caseID": "Missions_Epic", "caseType": "MissionsStar", "caseCategory": "instant"})"},
      {.request = [](auto c) { CaseData().GetCaseFromServer(Data_Common::SlotCases().Rare(), eCurrencyType::Gold, 40, c); },
          .parameters =
              R"({"caseID": "Rare", "caseType": "Rare", "caseCategory": "slot", "caseLeague": null, "items": {"c_Gold": -40}})"},
      {.request = [](auto c) { CaseData().SetMissionCaseAsPending(c); },
          .parameters =
              R"({"caseID": "Missions_Rare", "caseType": "MissionsStar", "caseCategory": "instant", "items": {"c_Star": -150}})"},
  };
  for (auto& [request, parameters] : requests) {
    AwaitSuccess(request);
    const Value sent = Sent("caseSetPending"), expected = ReadJson(parameters);
    for (auto& [key, value] : expected.AsMap()) EXPECT_EQ(sent[key], value) << key << " of " << parameters;
  }
}

TEST_F(Cases, AMysteryCaseIsTheNextOneInOrder) {
  Receive(someCases);
  const auto next = DCase::GetCase(CaseData().GetNextSlotCaseType());
  AwaitSuccess([](auto c) { CaseData().SetCaseAsPending(eCaseType::Mystery, c); });
  EXPECT_EQ(Sent("caseSetPending")["caseID"].AsText(), next->id);
}

TEST_F(Cases, InvalidRequestsAreNotSent) {
  Receive(someCases);
  const struct {
    std::function<void(const delegateLoaded&)> request;
    int error;
  } invalidRequests[] = {
      {.request = [](auto c) { CaseData().AttemptToClaimSlot(UserCaseData::CaseSlotsMax, c); },
          .error = ErrorCode::CASE_INDEX_INVALID},
      {.request = [](auto c) { CaseData().AttemptToClaimSlot(emptySlot, c); }, .error = ErrorCode::CASE_INDEX_EMPTY},
      {.request = [](auto c) { CaseData().ActivateCaseSlot(openingSlot, c); }, .error = ErrorCode::SLOT_CASE_ALREADY_ACTIVE_SLOT},
      {.request = [](auto c) { CaseData().ClaimInstantCase(nullptr, c); }, .error = ErrorCode::CASE_INDEX_INVALID},
  };
  for (auto& [request, error] : invalidRequests) EXPECT_EQ(AwaitAnswer(request), error);
  EXPECT_EQ(server.TakeCalls(), "");
}

TEST_F(Cases, CanBeOpenedEarlyForGold) {
  Receive(someCases);
  Answer("caseClaimSlot", R"({"cases": [{}, {}, {}, {}], "items": {"c_Cash": 900}})");
  AwaitSuccess([](auto c) { CaseData().AttemptToClaimSlot(openingSlot, c, {.rush = true}); });
  const Value sent = Sent("caseClaimSlot");
  EXPECT_EQ(sent["caseSlotID"].AsInt(), openingSlot + 1);
  EXPECT_EQ(sent["caseID"].AsText(), "Rare");
  EXPECT_EQ(sent["cost"]["c_Gold"].AsInt(), DRewardable::CalculateRushCost(3600 * engine::Clock::TicksPerSecond));
  EXPECT_GE(sent["items"]["c_Cash"].AsInt(), DCase::GetCase("Rare")->guaranteedCash);
  EXPECT_TRUE(CaseData().HasGeneratedCaseRewards());
  EXPECT_EQ(User().Cash(), 900);
  EXPECT_EQ(Slots(), "- - - - ");
}

TEST_F(Cases, APendingCaseGoesIntoASlotOnce) {
  Receive(someCases);
  const auto pending = CaseData().GetNextPendingSlotCase();
  AwaitSuccess([&](auto c) { CaseData().SetCaseInSlot(pending, c); });
  EXPECT_EQ(AwaitAnswer([&](auto c) { CaseData().SetCaseInSlot(pending, c); }), ErrorCode::PENDING_CASE_INVALID_CLEAR);
  EXPECT_FALSE(CaseData().AreAnySlotCasesPending());
}

TEST_F(Cases, WithoutAFreeSlotAreDiscarded) {
  Receive(
      R"({"cases": [{"caseType": "Rare", "available": 0}, {"caseType": "Rare", "available": 0}, {"caseType": "Rare", "available": 0},
                     {"caseType": "Rare", "available": 0}],
           "pendingCases": {"a": {"type": "Epic"}, "b": {"type": "Epic"}, "c": {"type": "LevelUp"}}})");
  AwaitSuccess([](auto c) { CaseData().DiscardExcessSlotCases(c); });
  EXPECT_EQ(server.TakeCalls(), "caseClearPending caseClearPending");
  EXPECT_FALSE(CaseData().AreAnySlotCasesPending());
  EXPECT_TRUE(CaseData().AreAnyInstantCasesPending());
}

TEST_F(Cases, AreReloadedIfTheServerHasOthers) {
  Answer("caseGetAll", someCases);
  Refuse("caseActivateSlot", ErrorCode::SLOT_CASE_SLOT_EMPTY);
  Receive(R"({"cases": [{"caseType": "Rare", "available": 0}]})");
  EXPECT_EQ(AwaitAnswer([](auto c) { CaseData().ActivateCaseSlot(0, c); }), ErrorCode::SLOT_CASE_SLOT_EMPTY);
  EXPECT_TRUE(world::Await([] { return Slots() == slotsOfSomeCases; }));
}

TEST_F(Cases, AreReloadedIfAnAnswerIsUnreadable) {
  Answer("caseGetAll", someCases);
  for (const char* unreadable : {R"({"cases": [{"caseType": "none such", "available": 0}]})",
           R"({"cases": [{"caseType": "Rare"}]})", R"({"cases": {"a": 1}})"}) {
    CaseData().DeleteLocalCache();
    Receive(unreadable);
    EXPECT_TRUE(world::Await([] { return Slots() == slotsOfSomeCases; })) << unreadable;
  }
}

TEST_F(Cases, AreReloadedIfTheServerRefusesTheOneForASlot) {
  Receive(someCases);
  Answer("caseGetAll", R"({"pendingCases": {"p3": {"type": "Rare", "category": "slot"}}})");
  Refuse("caseSetSlot", ErrorCode::PENDING_CASE_INVALID);
  const auto unknownCase = CaseData().GetNextPendingSlotCase();
  EXPECT_EQ(AwaitAnswer([&](auto c) { CaseData().SetCaseInSlot(unknownCase, c); }), ErrorCode::PENDING_CASE_INVALID);
  EXPECT_TRUE(world::Await([] {
    const auto next = CaseData().GetNextPendingSlotCase();
    return next && next->PendingID == "p3";
  }));
}

TEST_F(Cases, OneWithDamagedContentsIsRequestedAgain) {
  Receive(
      R"({"pendingCases": {"damaged": {"type": "LevelUp", "contents": {"items": {"c_Cash": 5}}}, "intact": {"type": "LevelUp"}}})");
  Storage::Set("pending_contents_damaged", R"({"c_Cash")");
  Start(existingPlayer);
  EXPECT_EQ(Sent("sessionInit")["hideCases"].AsInt(), 0) << "the game doesn't ask for its cases";
  EXPECT_EQ(CaseData().GetNextPendingInstantCase()->PendingID, "intact");
}

// The session ends while a case is being opened. The callback is never called, since the game starts again.
TEST_F(Cases, CanBeOpenedAgainInTheNextSession) {
  Receive(someCases);
  Refuse("caseClaimSlot", ErrorCode::ACCOUNT_NOT_LOGGEDIN);
  const delegateLoaded neverCalled(this, [](Row<DServerCall>, int) { ADD_FAILURE() << "the game itself has reacted"; });
  CaseData().AttemptToClaimSlot(claimableSlot, neverCalled);
  EXPECT_TRUE(world::Await([] { return Data_Common::ServerCalls().caseClaimSlot()->CanStartCall(); }));
  EXPECT_TRUE(CaseData().HasGeneratedCaseRewards());
  Start(existingPlayer);
  EXPECT_FALSE(CaseData().HasGeneratedCaseRewards());
}

TEST_F(Cases, TolerateANegativeCount) {
  Receive(R"({"slotCaseCount": -7})");
  EXPECT_TRUE(CaseData().GetNextSlotCaseType() != eCaseType::None) << "each race needs the next case, so there must always be one";
}

// ---- mission cases, which cost stars

TEST_F(Cases, StarCasesNeedEnoughStars) {
  const int cost = CaseData().GetNextMissionCaseStars();
  for (const int stars : {cost - 1, cost}) {
    User().InventoryData().ParseItem(Data_Common::CurrencyRewards().Star(), stars);
    EXPECT_EQ(CaseData().IsMissionCaseClaimable(), stars == cost);
  }
}

TEST_F(Cases, TheLastStarCaseIsRepeated) {
  const auto& order = Data_Common::MissionCaseOrder();
  const auto next = [&](int claimed) {
    Receive(Value::Map{{"missionCaseCount", claimed}});
    return CaseData().GetNextMissionCase();
  };
  EXPECT_EQ(next(0), order.Item(0)->missionCase);
  EXPECT_EQ(next(order.Length()), order.Item(order.Length() - 1)->missionCase);
}
