// Cases whose contents the server has chosen. The game usually draws them itself.
#include "game/data/sheets/cars/car.h"
#include "game/data/sheets/common/InstantCases.h"
#include "game/data/sheets/common/ServerCalls.h"
#include "game/meta/cases/RewardData.h"
#include "game/profile/server/ErrorCode.h"
#include "tests/profile/Cases.h"

// Tests the parsers directly. A parser gets only the row of a server call and an error code, so
// the answer has to arrive through a real request before the parser runs.
struct CasesOpenedByServer : Cases {
  using Parser = void (UserCaseData::*)(Row<DServerCall> item, int error);
  // Makes the game request all cases, and passes the answer and the error to one of its parsers.
  void ReceiveAndParse(const Value& answer, Parser parse, int error = ErrorCode::SUCCESS) {
    // The same call serves for all parsers, whichever request would lead to them in the game. The
    // answer's content is what matters to them.
    const Row<DServerCall> call = Data_Common::ServerCalls().caseGetAll();
    Answer("caseGetAll", answer);
    // The request itself has to succeed, even if the test specifies an error. That error goes to
    // the parser alone.
    AwaitSuccess([&](auto callback) { call->Call(Value::List{}, callback); });
    (CaseData().*parse)(call, error);
  }
};

// Test fixture: the player gets the case "new", and also has the case "other".
struct NewCaseOpenedByServer : CasesOpenedByServer {
  NewCaseOpenedByServer() {
    // "newCase" names the key of the pending case that is new. Both cases come with contents, so
    // the tests can tell whether those of "other" are kept too.
    constexpr const char* answer = R"({"slotCaseCount": 1, "newCase": "new", "pendingCases": {
        "other": {"type": "LevelUp", "contents": {"items": {"c_Cash": 5}}},
        "new": {"type": "StoreCase", "contents": {"items": {"c_Gold": 20, "u_civic": 3}}}}})";
    ReceiveAndParse(answer, &UserCaseData::ParseNewServerCasesData);
  }
  // Expects "other" to be the next pending instant case. Each ASSERT protects the lines after it
  // from a null pointer, but a failure ends only this function.
  static void ExpectOtherCaseWithContents() {
    const auto other = CaseData().GetNextPendingInstantCase();
    ASSERT_TRUE(other);
    ASSERT_EQ(other->PendingID, "other");
    ASSERT_TRUE(other->GeneratedRewardData);
    EXPECT_EQ(other->GeneratedRewardData->GetCurrenyReward("Cash"), 5);
  }
};

TEST_F(NewCaseOpenedByServer, IsTheGeneratedCase) {
  const auto newCase = CaseData().GeneratedCase();
  ASSERT_TRUE(newCase);
  EXPECT_EQ(newCase->PendingID, "new");
  // at() throws if the case has no cards for the civic, which fails the test as well.
  EXPECT_EQ(newCase->GeneratedRewardData->AllRewards().at(Data_Cars::car().civic()), 3) << "cards for the civic";
}

TEST_F(NewCaseOpenedByServer, IsClaimedWithoutContentsFromTheGame) {
  // Goes through the same method as a case that the game has drawn. The difference is in the
  // request: caseOpenPending sends the ID, whereas caseClaimInstant would send the game's own
  // contents.
  AwaitSuccess([](auto callback) { CaseData().ClaimInstantCase(CaseData().GeneratedCase(), callback); });
  EXPECT_EQ(Sent("caseOpenPending")["pendingCaseID"].AsText(), "new");
  EXPECT_TRUE(Sent("caseClaimInstant").IsNone()) << "the game has drawn other contents";
}

TEST_F(NewCaseOpenedByServer, OtherCasesKeepTheirContentsAfterARestart) {
  // Reads the cases back from local storage, as after a restart. The contents have to be stored
  // along with the case.
  CaseData().LoadLocalCache();
  ExpectOtherCaseWithContents();
}

TEST_F(NewCaseOpenedByServer, OtherCasesKeepTheirContentsWhenReceivedAgain) {
  // The case now arrives through an ordinary answer instead of the parser for new cases, and must
  // still have its 5 cash.
  Receive(R"({"pendingCases": {"other": {"type": "LevelUp", "category": "instant", "contents": {"items": {"c_Cash": 5}}}}})");
  ExpectOtherCaseWithContents();
}

TEST_F(CasesOpenedByServer, TheGameStillDrawsTheContentsOfOthers) {
  // "earlier" comes in the same answer as the opened case but has no contents, so the game has to
  // draw them when it is claimed.
  constexpr const char* answer = R"({"slotCaseCount": 1, "newCase": "new", "pendingCases": {
      "earlier": {"type": "LevelUp"},
      "new": {"type": "StoreCase", "contents": {"items": {"c_Gold": 20}}}}})";
  ReceiveAndParse(answer, &UserCaseData::ParseNewServerCasesData);
  const auto earlier = CaseData().GetNextPendingInstantCase();
  ASSERT_EQ(earlier->PendingID, "earlier");
  AwaitSuccess([&](auto callback) { CaseData().ClaimInstantCase(earlier, callback); });
  EXPECT_GT(Sent("caseClaimInstant")["items"].Count(), 0) << "the player gets nothing from the earlier case";
}

TEST_F(CasesOpenedByServer, ABoughtOneIsOpenedImmediately) {
  Receive(someCases);
  ReceiveAndParse(R"({"caseItems": {"c_Cash": 50}, "caseID": "Store_Rare"})", &UserCaseData::ParseStoreGeneratedCasesData);
  EXPECT_EQ(CaseData().GeneratedCase()->Case, Data_Common::InstantCases().Store_Rare());
  // someCases already includes "p1", which can be opened immediately. The bought case has to come
  // before it.
  EXPECT_EQ(CaseData().GetNextPendingInstantCase(), CaseData().GeneratedCase());
}

TEST_F(CasesOpenedByServer, OneThatTheServerHasOpenedInItsSlotIsShownAndCleared) {
  Receive(someCases);
  // The server counts slots from 1, so its slot 4 is waitingSlot, which is 3 here. Slots 2 and 3
  // are missing from the answer and have to keep their cases.
  constexpr const char* answer = R"({"openedCaseID": 4, "cases": [{"slotNumber": 1, "empty": 1},
      {"slotNumber": 4, "caseID": "Epic", "caseType": "Epic", "contents": {"items": {"c_Cash": 70}}}]})";
  ReceiveAndParse(answer, &UserCaseData::ParseStoreSlotGeneratedCasesData, ErrorCode::SLOT_CASE_ALREADY_OPENED);
  EXPECT_THAT(Slots(), testing::ElementsAre("-", "Rare…", "Epic!", "Epic")) << "the other slots keep their cases";
  EXPECT_TRUE(CaseData().HasGeneratedCaseRewards());
  EXPECT_EQ(CaseData().GeneratedCase(), CaseData().GetSlotCase(waitingSlot));
  // The request to clear the slot may follow a little later, so the test waits for it. It has to
  // carry the server's number: 3 + 1 = 4.
  EXPECT_TRUE(world::Await([this] { return Sent("caseClearSlot")["caseSlotID"].AsInt() == waitingSlot + 1; }));
}

TEST_F(CasesOpenedByServer, DelayedOnesStayHiddenUntilTheServerReportsThemAgain) {
  ReceiveAndParse(R"({"pendingCases": {"delayed": {"type": "LevelUp", "contents": {"items": {"c_Cash": 5}}}}})",
      &UserCaseData::ParseNewDelayedServerCasesData);
  // The case is counted as delayed but isn't offered for opening.
  EXPECT_EQ(CaseData().PendingDelayedCases(), 1);
  EXPECT_FALSE(CaseData().AreAnyInstantCasesPending());
  CaseData().LoadLocalCache();
  EXPECT_FALSE(CaseData().AreAnyInstantCasesPending()) << "a restart has revealed the case";
  // The ID is stored as well, so that the game still knows after a restart which case to hide.
  EXPECT_THAT(Storage::GetArray<std::string>("pendingDelayedCases"), testing::ElementsAre("delayed"));
}
