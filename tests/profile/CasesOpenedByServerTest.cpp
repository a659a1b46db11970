// Cases whose contents the server has chosen. The game usually draws them itself.
#include "game/data/sheets/cars/car.h"
#include "game/data/sheets/common/InstantCases.h"
#include "game/data/sheets/common/ServerCalls.h"
#include "game/meta/cases/RewardData.h"
#include "game/profile/server/ErrorCode.h"
#include "tests/profile/Cases.h"

struct CasesOpenedByServer : Cases {
  // Has the game call caseGetAll, and parse the answer as specified.
  static void CallAndParse(const std::function<void(Row<DServerCall> item, int error)>& parse) {
    AwaitSuccess([&](auto callback) {
      const Row<DServerCall> call = Data_Common::ServerCalls().caseGetAll();
      call->Call(engine::Value::List{}, engine::Then([=](Row<DServerCall> item, int error) {
        parse(item, error);
        callback(item, error);
      }));
    });
  }
};

TEST_F(CasesOpenedByServer, KeepContentsThatTheServerHasChosen) {
  Answer("caseGetAll", R"({"slotCaseCount": 1, "newCase": "new", "pendingCases": {
      "other": {"type": "LevelUp", "contents": {"items": {"c_Cash": 5}}},
      "new": {"type": "StoreCase", "contents": {"items": {"c_Gold": 20, "u_civic": 3}}}}})");
  CallAndParse([](Row<DServerCall> item, int error) { CaseData().ParseNewServerCasesData(item, error); });
  const auto newCase = CaseData().GeneratedCase();
  ASSERT_TRUE(newCase);
  ASSERT_EQ(newCase->PendingID, "new");
  EXPECT_EQ(newCase->GeneratedRewardData->AllRewards().at(Data_Cars::car().civic()), 3);

  const auto expectOtherCase = [] {
    const auto pending = CaseData().GetNextPendingInstantCase();
    ASSERT_TRUE(pending);
    ASSERT_EQ(pending->PendingID, "other");
    ASSERT_TRUE(pending->GeneratedRewardData);
    EXPECT_EQ(pending->GeneratedRewardData->GetCurrenyReward("Cash"), 5);
  };
  {
    SCOPED_TRACE("after a restart");
    CaseData().LoadLocalCache();
    expectOtherCase();
  }
  {
    SCOPED_TRACE("repeated in the answer to another call");
    Receive(R"({"pendingCases": {"other": {"type": "LevelUp", "category": "instant", "contents": {"items": {"c_Cash": 5}}}}})");
    expectOtherCase();
  }
  AwaitSuccess([&](auto c) { CaseData().ClaimInstantCase(newCase, c); });
  EXPECT_EQ(Sent("caseOpenPending")["pendingCaseID"].AsText(), "new") << "the server opens a case whose contents it has chosen";
}

TEST_F(CasesOpenedByServer, DoNotEmptyOtherCases) {
  Answer("caseGetAll", R"({"slotCaseCount": 1, "newCase": "new", "pendingCases": {
      "earlier": {"type": "LevelUp"},
      "new": {"type": "StoreCase", "contents": {"items": {"c_Gold": 20}}}}})");
  CallAndParse([](Row<DServerCall> item, int error) { CaseData().ParseNewServerCasesData(item, error); });
  const auto earlier = CaseData().GetNextPendingInstantCase();
  ASSERT_EQ(earlier->PendingID, "earlier");
  AwaitSuccess([&](auto c) { CaseData().ClaimInstantCase(earlier, c); });
  EXPECT_GT(Sent("caseClaimInstant")["items"].Count(), 0) << "the player gets nothing from the earlier case";
}

TEST_F(CasesOpenedByServer, ABoughtOneIsOpenedImmediately) {
  Receive(someCases);
  Answer("caseGetAll", R"({"caseItems": {"c_Cash": 50}, "caseID": "Store_Rare"})");
  CallAndParse([](Row<DServerCall> item, int error) { CaseData().ParseStoreGeneratedCasesData(item, error); });
  EXPECT_EQ(CaseData().GeneratedCase()->Case, Data_Common::InstantCases().Store_Rare());
  EXPECT_EQ(CaseData().GetNextPendingInstantCase(), CaseData().GeneratedCase());
}

TEST_F(CasesOpenedByServer, OneThatTheServerHasOpenedInItsSlotIsShownAndCleared) {
  Receive(someCases);
  Answer("caseGetAll", R"({"openedCaseID": 4, "cases": [{"slotNumber": 1, "empty": 1},
      {"slotNumber": 4, "caseID": "Epic", "caseType": "Epic", "contents": {"items": {"c_Cash": 70}}}]})");
  CallAndParse(
      [](Row<DServerCall> item, int) { CaseData().ParseStoreSlotGeneratedCasesData(item, ErrorCode::SLOT_CASE_ALREADY_OPENED); });
  EXPECT_EQ(Slots(), "- Rare… Epic! Epic ") << "the other slots keep their cases";
  EXPECT_TRUE(CaseData().HasGeneratedCaseRewards());
  EXPECT_EQ(CaseData().GeneratedCase(), CaseData().GetSlotCase(waitingSlot));
  EXPECT_TRUE(world::Await([&] { return Sent("caseClearSlot")["caseSlotID"].AsInt() == 4; }));
}

TEST_F(CasesOpenedByServer, DelayedOnesStayHiddenUntilTheServerReportsThemAgain) {
  Answer("caseGetAll", R"({"pendingCases": {"m": {"type": "LevelUp", "contents": {"items": {"c_Cash": 5}}}}})");
  CallAndParse([](Row<DServerCall> item, int error) { CaseData().ParseNewDelayedServerCasesData(item, error); });
  EXPECT_EQ(CaseData().PendingDelayedCases(), 1);
  EXPECT_FALSE(CaseData().AreAnyInstantCasesPending());
  CaseData().LoadLocalCache();
  EXPECT_FALSE(CaseData().AreAnyInstantCasesPending()) << "a restart has revealed the case";
  EXPECT_THAT(Storage::GetArray<std::string>("pendingDelayedCases"), testing::ElementsAre("m"));
}
