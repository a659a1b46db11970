// The player's cases: winning, opening and buying them. CaseContentsTest.cpp covers what they contain.
#include <functional>
#include "core/UnbiasedTime.h"
#include "game/data/sheets/common/CurrencyRewards.h"
#include "game/data/sheets/common/InstantCases.h"
#include "game/data/sheets/common/MissionCaseOrder.h"
#include "game/data/sheets/common/ServerCalls.h"
#include "game/data/sheets/common/SlotCaseOrder.h"
#include "game/data/sheets/common/SlotCases.h"
#include "game/data/versus/DVersusLeague.h"
#include "game/profile/AlertsManager.h"
#include "game/profile/UserInventoryData.h"
#include "game/profile/server/ErrorCode.h"
#include "tests/profile/Cases.h"

using engine::ReadJson;
using testing::ElementsAre;

// ---- receiving cases

// Checks the cases as received, and again after a restart, when the game loads them from its cache.
static void CheckAlsoAfterRestart(const std::function<void()>& check) {
  // The check runs twice on purpose. The first run sees what the game parsed from the answer, the
  // second what it wrote to its cache and read back, so a value that is parsed but not stored
  // fails only in the second run.
  check();
  SCOPED_TRACE("after a restart");
  Storage::User().CaseData().LoadLocalCache();
  check();
}

TEST_F(Cases, InSlotsComeFromTheServer) {
  Receive(someCases);
  CheckAlsoAfterRestart([] {
    // The slots are compared as text: "-" is an empty slot, a bare type is a case that waits to be
    // activated, "…" marks one that is opening and "!" one that can be claimed.
    EXPECT_EQ(Slots(), slotsOfSomeCases);
    EXPECT_EQ(CaseData().NumberOfFilledSlots(), 3);
    EXPECT_TRUE(CaseData().IsAnySlotCaseClaimable());
    // This differs from the line above because the case that is still opening is active too, but
    // not ready.
    EXPECT_FALSE(CaseData().AreAllActiveSlotsClaimable());
    EXPECT_EQ(CaseData().GetSlotCase(waitingSlot)->CaseLeague->id, "Versus_1v1_League02");
  });
}

TEST_F(Cases, PendingOnesComeFromTheServer) {
  Receive(someCases);
  CheckAlsoAfterRestart([] {
    EXPECT_EQ(CaseData().GetNextPendingInstantCase()->Case, Data_Common::InstantCases().Missions_Rare());
    EXPECT_EQ(CaseData().GetNextPendingSlotCase()->PendingID, "p2");
  });
}

TEST_F(Cases, TheNextOnesDependOnHowManyThePlayerHasClaimed) {
  // The counts serve as zero-based positions in the two orders. After 5 claimed slot cases the
  // next one is Item(5), the sixth entry.
  Receive(R"({"slotCaseCount": 5, "missionCaseCount": 3})");
  CheckAlsoAfterRestart([] {
    EXPECT_EQ(CaseData().GetNextSlotCaseType(), Data_Common::SlotCaseOrder().Item(5)->caseType);
    EXPECT_EQ(CaseData().GetNextMissionCase(), Data_Common::MissionCaseOrder().Item(3)->missionCase);
  });
}

TEST_F(Cases, AnAnswerOnlyChangesTheSlotsThatItMentions) {
  Receive(someCases);
  // The server counts slots from 1, so slotNumber 4 is the last element of Slots(). An available
  // time of 0 means that opening hasn't begun, hence "Epic" without a mark.
  Receive(R"({"cases": [{"slotNumber": 4, "caseType": "Epic", "available": 0}]})");
  EXPECT_THAT(Slots(), ElementsAre("-", "Rare…", "Epic!", "Epic"));
}

TEST_F(Cases, AnEmptyEntryEmptiesTheSlotOfItsPlace) {
  Receive(someCases);
  // An empty entry has no slotNumber, so its position in the list decides. It is the second entry
  // and therefore empties the second slot, which held "Rare…".
  Receive(R"({"cases": [{"slotNumber": 4, "caseType": "Epic", "available": 0}, {}]})");
  EXPECT_THAT(Slots(), ElementsAre("-", "-", "Epic!", "Epic"));
}

TEST_F(Cases, AreStoredLocallyOnlyWhileTheyArePending) {
  Receive(someCases);
  EXPECT_TRUE(Storage::Has("pending_type_p1"));
  // Unlike the list of slots, pendingCases replaces everything that was pending before. This
  // answer names only p3, so p1 has to vanish from the storage too, or it would come back at the
  // next start.
  Receive(R"({"pendingCases": {"p3": {"type": "Rare", "category": "slot"}}})");
  EXPECT_TRUE(Storage::Has("pending_type_p3"));
  EXPECT_FALSE(Storage::Has("pending_type_p1"));
}

TEST_F(Cases, AreForgottenWithTheLocalCache) {
  Receive(someCases);
  CaseData().DeleteLocalCache();
  EXPECT_TRUE(CaseData().AreAllCaseSlotsEmpty());
  EXPECT_FALSE(CaseData().AreAnySlotCasesPending());
  EXPECT_FALSE(CaseData().AreAnyInstantCasesPending());
}

TEST_F(Cases, TolerateANegativeCount) {
  // In C++, the remainder of a negative number is never positive. Wrapping -7 with % alone could
  // therefore give an index before the start of the order.
  Receive(R"({"slotCaseCount": -7})");
  EXPECT_NE(CaseData().GetNextSlotCaseType(), eCaseType::None) << "each race needs the next case, so there must always be one";
}

// ---- getting a case

TEST_F(Cases, AreRequestedWithTheirTypeAndCategory) {
  // The three requests use different overloads of SetCaseAsPending: a type alone, a type with a
  // league, and a row of the instant cases. The first one lists only caseID, so nothing else is
  // checked for it.
  const struct {
    std::function<void(const delegateLoaded&)> request;
    const char* parameters;  // the request must contain these parameters, and may contain others
  } requests[] = {
      {
          .request = [](auto callback) { CaseData().SetCaseAsPending(eCaseType::Legendary, callback); },
          .parameters = R"({"caseID": "Legendary"})",
      },
      {
          .request = [](auto callback) { CaseData().SetCaseAsPending(eCaseType::Epic, "Versus_1v1_League02", callback); },
          .parameters = R"({"caseID": "Epic", "caseType": "Epic", "caseCategory": "slot", "caseLeague": "Versus_1v1_League02"})",
      },
      {
          .request = [](auto callback) { CaseData().SetCaseAsPending(Data_Common::InstantCases().Missions_Epic(), callback); },
          .parameters = R"({"caseID": "Missions_Epic", "caseType": "MissionsStar", "caseCategory": "instant"})",
      },
  };
  for (auto& [request, parameters] : requests) {
    AwaitSuccess(request);
    // Sent is read within the loop, right after each request has succeeded, so that each set of
    // parameters is compared with its own call.
    const Value sent = Sent("caseSetPending");
    const Value expected = ReadJson(parameters);
    // The loop goes through the expected names only. Additional parameters in the call therefore
    // don't fail the test.
    for (auto& [name, value] : expected.AsMap()) EXPECT_EQ(sent[name], value) << name << " of " << parameters;
  }
}

TEST_F(Cases, ABoughtCaseIsPaidAndBelongsToNoLeague) {
  const Row<DCase> bought = Data_Common::SlotCases().Rare();
  AwaitSuccess([&](auto callback) { CaseData().GetCaseFromServer(bought, eCurrencyType::Gold, /*cost=*/40, callback); });
  const Value sent = Sent("caseSetPending");
  EXPECT_EQ(sent["caseID"].AsText(), bought->id);
  EXPECT_EQ(sent["caseType"].AsText(), "Rare");
  EXPECT_EQ(sent["caseCategory"].AsText(), "slot");
  // Under "items", the call carries changes of the player's amounts, so a cost of 40 is sent as
  // -40.
  EXPECT_EQ(sent["items"], ReadJson(R"({"c_Gold": -40})"));
  EXPECT_TRUE(sent["caseLeague"].IsNone());
}

TEST_F(Cases, AMysteryCaseIsTheNextOneInOrder) {
  Receive(someCases);
  // The next case is read before the request, so that the expectation is the case that was next
  // when the game made its choice.
  const auto next = DCase::GetCase(CaseData().GetNextSlotCaseType());
  AwaitSuccess([](auto callback) { CaseData().SetCaseAsPending(eCaseType::Mystery, callback); });
  EXPECT_EQ(Sent("caseSetPending")["caseID"].AsText(), next->id);
}

// ---- mission cases, which cost stars

TEST_F(Cases, AMissionCaseIsPaidWithStars) {
  AwaitSuccess([](auto callback) { CaseData().SetMissionCaseAsPending(callback); });
  const Value sent = Sent("caseSetPending");
  // The expected case and its price are read after the request has succeeded. The test thus relies
  // on the request itself not moving the player on to another mission case.
  EXPECT_EQ(sent["caseID"].AsText(), CaseData().GetNextMissionCase()->id);
  EXPECT_EQ(sent["caseType"].AsText(), "MissionsStar");
  EXPECT_EQ(sent["caseCategory"].AsText(), "instant");
  EXPECT_EQ(sent["items"]["c_Star"].AsInt(), -CaseData().GetNextMissionCaseStars());
}

TEST_F(Cases, AMissionCaseNeedsEnoughStars) {
  const Row<DRewardable> star = Data_Common::CurrencyRewards().Star();
  const int cost = CaseData().GetNextMissionCaseStars();
  // The two amounts lie on both sides of the limit: one star less than the price is too little,
  // and exactly the price is enough.
  User().InventoryData().ParseItem(star, cost - 1);
  EXPECT_FALSE(CaseData().IsMissionCaseClaimable());
  User().InventoryData().ParseItem(star, cost);
  EXPECT_TRUE(CaseData().IsMissionCaseClaimable());
}

TEST_F(Cases, TheLastMissionCaseIsRepeated) {
  const auto& order = Data_Common::MissionCaseOrder();
  // With as many claimed cases as the order has entries, the count points just past the end. The
  // game has to stay at the last entry, Length() - 1, instead of starting over as it does with
  // slot cases.
  Receive(Value::Map{{"missionCaseCount", order.Length()}});
  EXPECT_EQ(CaseData().GetNextMissionCase(), order.Item(order.Length() - 1)->missionCase);
}

TEST_F(Cases, TheOrderOfSlotCasesStartsOver) {
  const auto& order = Data_Common::SlotCaseOrder();
  // The position wraps around: (Length() + 5) % Length() is 5, provided that the order has more
  // than 5 entries.
  Receive(Value::Map{{"slotCaseCount", order.Length() + 5}});
  EXPECT_EQ(CaseData().GetNextSlotCaseType(), order.Item(5)->caseType);
}

// ---- putting a case into a slot

TEST_F(Cases, APendingCaseGoesIntoASlotOnce) {
  Receive(someCases);
  const auto pending = CaseData().GetNextPendingSlotCase();
  // Both calls get the same pending case, which was fetched once beforehand. Fetching it within
  // the lambda would leave nothing to pass the second time, as the first call uses up the only
  // pending slot case.
  const auto putIntoSlot = [&] { return AwaitAnswer([&](auto callback) { CaseData().SetCaseInSlot(pending, callback); }); };
  EXPECT_EQ(putIntoSlot(), ErrorCode::SUCCESS);
  // The first call has removed the case from the pending ones, so the repeated one must fail
  // instead of filling a second slot.
  EXPECT_EQ(putIntoSlot(), ErrorCode::PENDING_CASE_INVALID_CLEAR);
  EXPECT_FALSE(CaseData().AreAnySlotCasesPending());
}

TEST_F(Cases, SlotCasesAreDiscardedWhileAllSlotsAreFull) {
  const Value waiting = Value::Map{{"caseType", "Rare"}, {"available", 0}};
  // The entries have no slotNumber, so they fill the four slots by their position in the list.
  Receive(Value::Map{{"cases", Value::List{waiting, waiting, waiting, waiting}}});
  // No category is given here, so the game has to tell from the type whether a case needs a slot:
  // Epic does, LevelUp doesn't.
  Receive(R"({"pendingCases": {"a": {"type": "Epic"}, "b": {"type": "Epic"}, "c": {"type": "LevelUp"}}})");
  AwaitSuccess([](auto callback) { CaseData().DiscardExcessSlotCases(callback); });
  // Each discarded case takes a call of its own, so "a" and "b" make two.
  EXPECT_EQ(server.TakeCalls(), "caseClearPending caseClearPending");
  EXPECT_FALSE(CaseData().AreAnySlotCasesPending());
  EXPECT_TRUE(CaseData().AreAnyInstantCasesPending()) << "the level-up's case needs no slot";
}

// ---- waiting for a case in a slot

TEST_F(Cases, AreReadyAsSoonAsTheirTimeIsOver) {
  Receive(someCases);
  const int64_t now = engine::Clock::UtcTicks();
  // Only the difference between the two times is used, because UnbiasedTime needn't show the same
  // time as the engine's clock. Adding it to the clock's time gives the exact moment at which the
  // case is ready.
  const int64_t waitingTime = CaseData().GetTimeWhenSlotClaimable(openingSlot) - UnbiasedTime::Now();
  // One tick before that moment the case must still be closed. The moment itself already counts as
  // ready.
  engine::Clock::SetUtcTicks(now + waitingTime - 1);
  EXPECT_FALSE(CaseData().IsSlotClaimable(openingSlot));
  engine::Clock::SetUtcTicks(now + waitingTime);
  EXPECT_TRUE(CaseData().IsSlotClaimable(openingSlot));
}

TEST_F(Cases, AreAnnouncedOnceTheyAreReady) {
  const auto receiveCaseThatOpensAt = [this](int64_t time) {
    Receive(Value::Map{{"cases", Value::List{Value::Map{{"caseType", "Epic"}, {"available", time}}}}});
  };
  // An available time in the future means that the case is still opening, and a past one that it
  // is ready. Neither is 0, which would mean that opening hasn't begun.
  receiveCaseThatOpensAt(sessionStart + 3600);
  EXPECT_FALSE(AlertsManager::CanShowAlert(AlertType::Cases_SlotCaseReady));
  receiveCaseThatOpensAt(sessionStart - 1);
  EXPECT_TRUE(AlertsManager::CanShowAlert(AlertType::Cases_SlotCaseReady));
}

// ---- opening a case

TEST_F(Cases, CanBeOpenedEarlyForGold) {
  Receive(someCases);
  AwaitSuccess([](auto callback) { CaseData().AttemptToClaimSlot(openingSlot, callback, {.rush = true}); });
  const Value sent = Sent("caseClaimSlot");
  // The game counts slots from 0 and the server from 1, so the index has to be raised by one on
  // its way out.
  EXPECT_EQ(sent["caseSlotID"].AsInt(), openingSlot + 1);
  EXPECT_EQ(sent["caseID"].AsText(), "Rare");
  constexpr int64_t hour = 3600 * engine::Clock::TicksPerSecond;  // the waiting time in someCases
  // The price depends on the time that is left. It is sent as a positive amount under "cost",
  // unlike the negative changes under "items" for a bought case.
  EXPECT_EQ(sent["cost"]["c_Gold"].AsInt(), DRewardable::CalculateRushCost(hour));
}

TEST_F(Cases, GiveThePlayerTheirContents) {
  Receive(someCases);
  // The four empty entries clear all slots, not just the claimed one, so the check below can tell
  // whether the game uses the server's list. The 900 is the player's new total, not an addition.
  Answer("caseClaimSlot", R"({"cases": [{}, {}, {}, {}], "items": {"c_Cash": 900}})");
  AwaitSuccess([](auto callback) { CaseData().AttemptToClaimSlot(claimableSlot, callback); });
  // The game draws the contents itself and reports them in the call. The amount varies, so only
  // its lower limit is certain.
  EXPECT_GE(Sent("caseClaimSlot")["items"]["c_Cash"].AsInt(), DCase::GetCase("Epic")->guaranteedCash);
  EXPECT_TRUE(CaseData().HasGeneratedCaseRewards());
  EXPECT_EQ(User().Cash(), 900) << "the game doesn't take the new amount from the answer";
  EXPECT_TRUE(CaseData().AreAllCaseSlotsEmpty()) << "the game doesn't take the slots from the answer";
}

TEST_F(Cases, InvalidRequestsAreNotSent) {
  Receive(someCases);
  const struct {
    std::function<void(const delegateLoaded&)> request;
    int error;
  } invalidRequests[] = {
      {
          .request = [](auto callback) { CaseData().AttemptToClaimSlot(UserCaseData::CaseSlotsMax, callback); },
          .error = ErrorCode::CASE_INDEX_INVALID,
      },
      {
          .request = [](auto callback) { CaseData().AttemptToClaimSlot(emptySlot, callback); },
          .error = ErrorCode::CASE_INDEX_EMPTY,
      },
      {
          .request = [](auto callback) { CaseData().ActivateCaseSlot(openingSlot, callback); },
          .error = ErrorCode::SLOT_CASE_ALREADY_ACTIVE_SLOT,
      },
      {
          .request = [](auto callback) { CaseData().ClaimInstantCase(nullptr, callback); },
          .error = ErrorCode::CASE_INDEX_INVALID,
      },
  };
  for (auto& [request, error] : invalidRequests) EXPECT_EQ(AwaitAnswer(request), error);
  // The errors must come from the game's own checks, before any call is made.
  EXPECT_EQ(server.TakeCalls(), "");
}

// The server ends the session while a case is being opened. The game then starts again, without calling back.
TEST_F(Cases, CanBeOpenedAgainInTheNextSession) {
  Receive(someCases);
  Refuse("caseClaimSlot", ErrorCode::ACCOUNT_NOT_LOGGEDIN);
  // Reaching this callback is a failure, so the test can't wait for it and watches the running
  // call instead.
  const delegateLoaded neverCalled(this, [](Row<DServerCall>, int) { ADD_FAILURE() << "the game itself has reacted"; });
  CaseData().AttemptToClaimSlot(claimableSlot, neverCalled);
  EXPECT_TRUE(world::Await([] { return !IsCallRunning(Data_Common::ServerCalls().caseClaimSlot()); }));
  // The refusal alone doesn't remove the contents drawn for the case. Only the new session below
  // does.
  EXPECT_TRUE(CaseData().HasGeneratedCaseRewards());
  Start(existingPlayer);
  EXPECT_FALSE(CaseData().HasGeneratedCaseRewards());
}

// ---- If the game and the server disagree, the game requests all cases again.

static bool AwaitSomeCases() {
  // Reloading happens on its own and reports to no callback of the test, so the slots are polled
  // until they match. Pending cases aren't compared.
  return world::Await([] { return Cases::Slots() == Cases::slotsOfSomeCases; });
}

TEST_F(Cases, AreReloadedIfTheServerHasOthers) {
  // The answer is prepared first, because the game may request all cases as soon as it notices the
  // disagreement.
  Answer("caseGetAll", someCases);
  Receive(R"({"cases": [{"caseType": "Rare", "available": 0}]})");
  Refuse("caseActivateSlot", ErrorCode::SLOT_CASE_SLOT_EMPTY);
  // The caller still gets the server's error. Reloading repairs the slots, but doesn't turn the
  // failed request into a success.
  EXPECT_EQ(AwaitAnswer([](auto callback) { CaseData().ActivateCaseSlot(0, callback); }), ErrorCode::SLOT_CASE_SLOT_EMPTY);
  EXPECT_TRUE(AwaitSomeCases());
}

TEST_F(Cases, AreReloadedIfAnAnswerIsUnreadable) {
  Answer("caseGetAll", someCases);
  const char* const unreadableAnswers[] = {
      R"({"cases": [{"caseType": "none such", "available": 0}]})",
      R"({"cases": [{"caseType": "Rare"}]})",  // without the time at which the case can be opened
      R"({"cases": {"a": 1}})",
  };
  for (const char* unreadable : unreadableAnswers) {
    // Without this, the slots reloaded in the previous round would still be there, and the wait
    // below would succeed at once without any new reload.
    CaseData().DeleteLocalCache();
    Receive(unreadable);
    EXPECT_TRUE(AwaitSomeCases()) << unreadable;
  }
}

TEST_F(Cases, AreReloadedIfTheServerRefusesTheOneForASlot) {
  Receive(someCases);
  Answer("caseGetAll", R"({"pendingCases": {"p3": {"type": "Rare", "category": "slot"}}})");
  Refuse("caseSetSlot", ErrorCode::PENDING_CASE_INVALID);
  // This is p2 from someCases. The server's new list contains only p3, so finding p3 later proves
  // that the list was replaced.
  const auto unknownCase = CaseData().GetNextPendingSlotCase();
  EXPECT_EQ(AwaitAnswer([&](auto callback) { CaseData().SetCaseInSlot(unknownCase, callback); }), ErrorCode::PENDING_CASE_INVALID);
  EXPECT_TRUE(world::Await([] {
    const auto next = CaseData().GetNextPendingSlotCase();
    // There may be no pending slot case while the reload is under way, so the pointer is checked
    // before its id.
    return next && next->PendingID == "p3";
  }));
}

TEST_F(Cases, AreNotReloadedIfTheServerRefusesToShortenTheirTime) {
  Receive(someCases);
  Refuse("caseUpdateTimingSlot", ErrorCode::SLOT_CASE_SLOT_EMPTY);
  EXPECT_EQ(AwaitAnswer([](auto callback) { CaseData().AttemptToReduceCaseTime(openingSlot, /*hours=*/.5f, callback); }),
      ErrorCode::SLOT_CASE_SLOT_EMPTY);
  // The same error code leads to a reload when a slot is activated. So the kind of call matters,
  // not the code alone.
  EXPECT_FALSE(IsCallRunning(Data_Common::ServerCalls().caseGetAll()));
}

TEST_F(Cases, AreRequestedAgainIfTheStoredContentsOfOneAreDamaged) {
  Receive(
      R"({"pendingCases": {"damaged": {"type": "LevelUp", "contents": {"items": {"c_Cash": 5}}}, "intact": {"type": "LevelUp"}}})");
  // The closing brace is missing. The text is damaged only after Receive, which has stored both
  // cases, and before Start, which reads them again.
  Storage::Set("pending_contents_damaged", R"({"c_Cash")");
  Start(existingPlayer);
  EXPECT_EQ(Sent("sessionInit")["hideCases"].AsInt(), 0) << "the game doesn't ask for its cases";
  // One damaged case must not cost the player the others: it is skipped, and the intact one is
  // loaded from the storage.
  EXPECT_EQ(CaseData().GetNextPendingInstantCase()->PendingID, "intact");
}
