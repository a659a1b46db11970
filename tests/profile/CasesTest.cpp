#include "core/Timers.h"
#include "core/UnbiasedTime.h"
#include "game/data/sheets/cars/car.h"
#include "game/data/sheets/common/CurrencyRewards.h"
#include "game/data/sheets/common/InstantCases.h"
#include "game/data/sheets/common/MissionCaseOrder.h"
#include "game/data/sheets/common/ServerCalls.h"
#include "game/data/sheets/common/SlotCaseOrder.h"
#include "game/data/sheets/common/SlotCases.h"
#include "game/data/sheets/upgrades/Settings.h"
#include "game/data/store/DCurrency.h"
#include "game/data/versus/DVersusLeague.h"
#include "game/meta/cases/CaseRewardGenerator.h"
#include "game/profile/AlertsManager.h"
#include "game/profile/UserCaseData.h"
#include "game/profile/UserInventoryData.h"
#include "game/profile/server/ErrorCode.h"
#include "server/CaseOdds.h"
#include "tests/profile/Player.h"

using engine::ReadJson;
using Callback = delegateLoaded;

namespace {
// Slot 2 is still being opened, slot 3 can be claimed, slot 4 hasn't been activated; one case is waiting for a slot, another can be
// opened immediately.
constexpr const char* someCases = R"({"slotCaseCount": 205, "missionCaseCount": 3,
  "cases": [{"empty": 1}, {"caseID": "Rare", "caseType": "rare", "available": 1800003600}, {"slotNumber": 3, "caseType": "Epic", "available": 1799999999},
            {"caseID": "Common", "caseType": "Common", "caseLeague": "Versus_1v1_League02", "available": 0}],
  "pendingCases": {"p1": {"caseID": "Missions_Rare", "type": "MissionsStar", "category": "instant"}, "p2": {"type": "Uncommon", "category": "slot"}}})";

// A case that may hold cards of all types of cars. Each test chooses its contents.
struct UnrestrictedCase : DCase {
  UnrestrictedCase() { restrictedCarType = eCarType::None; }
};

struct Cases : Player {
  static UserCaseData& cases() { return user().CaseData(); }
  Cases() { Start(existingPlayer); }
  void Give(const char* json) {  // in the answer to another call
    Answer("caseSetPending", json);
    AwaitAnswer([](auto callback) { cases().SetCaseAsPending(eCaseType::Rare, callback); });
    Answer("caseSetPending", "{}");
    server.Calls();
  }
  static std::string Slots() {  // each slot's case, with "…" while it is being opened, and "!" once it can be claimed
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
  Give(someCases);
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
  Give(someCases);
  Give(R"({"cases": [{"slotNumber": 2, "caseID": "Rare", "caseType": "Rare", "available": 1799999999}, {}]})");
  EXPECT_EQ(Slots(), "- - Epic! Common ") << "an empty entry empties the slot of its place";
  Give(R"({"cases": [{"slotNumber": 4, "caseType": "Epic", "available": 0}]})");
  EXPECT_EQ(Slots(), "- - Epic! Epic ") << "slots that the answer doesn't mention keep their cases";
  Give(R"({"pendingCases": {"p3": {"type": "Rare", "category": "slot"}}})");
  EXPECT_TRUE(Storage::Has("pending_type_p3"));
  EXPECT_FALSE(Storage::Has("pending_type_p1")) << "only cases that are still pending are stored";
  cases().DeleteLocalCache();
  EXPECT_EQ(Slots(), "- - - - ");
  EXPECT_FALSE(cases().AreAnySlotCasesPending());
  EXPECT_FALSE(cases().AreAnyInstantCasesPending());
}

TEST_F(Cases, AreAnnouncedOnceTheyAreReady) {
  for (auto [available, isReady] : {std::pair{"1800003600", false}, {"1799999999", true}}) {
    Give((R"({"cases": [{"slotNumber": 1, "caseType": "Epic", "available": )" + std::string(available) + "}]}").c_str());
    EXPECT_EQ(AlertsManager::CanShowAlert(AlertType::Cases_SlotCaseReady), isReady) << Slots();
  }
}

TEST_F(Cases, AreReadyAsSoonAsTheirTimeIsOver) {
  Give(someCases);
  const int64_t now = engine::Clock::UtcTicks(), left = cases().GetTimeWhenSlotClaimable(1) - UnbiasedTime::Now();
  for (const int64_t passed : {left - 1, left}) {
    engine::Clock::SetUtcTicks(now + passed);
    EXPECT_EQ(cases().IsSlotClaimable(1), passed == left);
  }
}

TEST_F(Cases, AreRequestedWithTheirTypeAndCategory) {
  Give(someCases);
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
  Give(someCases);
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
  Give(someCases);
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
  Give(someCases);
  const auto pending = cases().GetNextPendingSlotCase();
  EXPECT_EQ(AwaitAnswer([&](auto c) { cases().SetCaseInSlot(pending, c); }), ErrorCode::SUCCESS);
  EXPECT_EQ(AwaitAnswer([&](auto c) { cases().SetCaseInSlot(pending, c); }), ErrorCode::PENDING_CASE_INVALID_CLEAR);
  EXPECT_FALSE(cases().AreAnySlotCasesPending());
}

TEST_F(Cases, WithoutAFreeSlotAreDiscarded) {
  Give(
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
  Give(R"({"cases": [{"caseType": "Rare", "available": 0}]})");
  EXPECT_EQ(AwaitAnswer([](auto c) { cases().ActivateCaseSlot(0, c); }), ErrorCode::SLOT_CASE_SLOT_EMPTY);
  EXPECT_TRUE(world::Await([] { return Slots() == "- Rare… Epic! Common "; }));
  for (const char* unreadable : {R"({"cases": [{"caseType": "none such", "available": 0}]})",
           R"({"cases": [{"caseType": "Rare"}]})", R"({"cases": {"a": 1}})"}) {
    cases().DeleteLocalCache();
    Give(unreadable);
    EXPECT_TRUE(world::Await([] { return Slots() == "- Rare… Epic! Common "; })) << unreadable;
  }
}

TEST_F(Cases, KeepContentsThatTheServerHasChosen) {
  const Row<DServerCall> any = Data_Common::ServerCalls().caseGetAll();
  Answer("caseGetAll",
      R"({"slotCaseCount": 1, "newCase": "n", "pendingCases": {"m": {"type": "LevelUp", "contents": {"items": {"c_Cash": 5}}},
                                                                              "n": {"type": "StoreCase", "contents": {"items": {"c_Gold": 20, "u_civic": 3}}}}})");
  AwaitAnswer([&](auto callback) {
    any->Call(Value::List{}, {this, [callback](Row<DServerCall> item, int error) {
                                cases().ParseNewServerCasesData(item, error);
                                callback(item, error);
                              }});
  });
  const auto opened = cases().GeneratedCase();
  ASSERT_TRUE(opened);
  ASSERT_EQ(opened->PendingID, "n");
  EXPECT_EQ(opened->GeneratedRewardData->AllRewards().at(Data_Cars::car().civic()), 3);
  for (const bool isReloaded : {true, false}) {
    SCOPED_TRACE(isReloaded ? "from the local cache" : "in the answer to another call");
    if (isReloaded) cases().LoadLocalCache();
    else Give(R"({"pendingCases": {"m": {"type": "LevelUp", "category": "instant", "contents": {"items": {"c_Cash": 5}}}}})");
    const auto pending = cases().GetNextPendingInstantCase();
    ASSERT_TRUE(pending);
    ASSERT_EQ(pending->PendingID, "m");
    ASSERT_TRUE(pending->HasGenerated);
    ASSERT_TRUE(pending->GeneratedRewardData);
    EXPECT_EQ(pending->GeneratedRewardData->GetCurrenyReward("Cash"), 5);
  }
  EXPECT_EQ(AwaitAnswer([&](auto c) { cases().ClaimInstantCase(opened, c); }), ErrorCode::SUCCESS);
  EXPECT_EQ(Sent("caseOpenPending")["pendingCaseID"].AsText(), "n");
}

// ---- contents

TEST_F(Cases, HoldCardsOfAvailableCarsByRarity) {
  UnrestrictedCase chest;
  chest.uniqueCards = 5;
  chest.totalCards = 60;
  chest.uniqueRare = 1;
  chest.maxRare = 9;
  chest.guaranteedGold = 7;
  DVersusBonus league;
  int maxCars = 0;
  for (int i = 0; i < 50; ++i) {
    const bool hasBonus = i % 2;
    league.totalBonusCards = hasBonus ? .5f : 0;
    league.totalBonusGold = hasBonus ? 1 : 0;
    const auto rewards = CaseRewardGenerator::GenerateCaseRewards(&chest, &league);
    int cards = 0, rare = 0, cars = 0;
    for (auto& [reward, amount] : rewards->AllRewards()) {
      if (reward->rewardType != eRewardType::Car) continue;
      ++cars;
      maxCars = std::max(maxCars, cars);
      cards += amount;
      if (reward->rarity == eRarity::Rare) rare += amount;
      EXPECT_TRUE(CaseRewardGenerator::IsCarValidForGeneration(&chest, dynamic_cast<DCar*>(reward.Get())));
    }
    EXPECT_EQ(cards, hasBonus ? 90 : 60);
    EXPECT_GE(rare, 9);
    EXPECT_EQ(rewards->GetCurrenyReward("Gold"), hasBonus ? 14 : 7);
  }
  EXPECT_EQ(maxCars, 5);
}

TEST_F(Cases, HoldUpToAQuarterMoreThanTheGuaranteedCash) {
  UnrestrictedCase chest;
  chest.guaranteedCash = 100;
  DVersusBonus generous;
  generous.totalBonusCash = 1;
  std::set<int> amounts;
  for (int i = 0; i < 200; ++i)
    amounts.insert(CaseRewardGenerator::GenerateCaseRewards(&chest, &generous)->GetCurrenyReward("Cash"));
  EXPECT_EQ(amounts, (std::set{100, 110, 120})) << "the league bonus was added although the case only has a guaranteed amount";
}

TEST_F(Cases, OnlyHoldCardsOfTheirRestrictedCars) {
  const Row<DCar> owned = Data_Cars::car().civic(), other = Data_Cars::car().challenger1970();
  UnrestrictedCase chest;
  const auto mayContain = [&](Row<DCar> car) { return CaseRewardGenerator::IsCarValidForGeneration(&chest, car); };
  EXPECT_TRUE(mayContain(owned));
  chest.restrictedCars = {owned->id, other->id};
  EXPECT_TRUE(mayContain(owned));
  EXPECT_FALSE(mayContain(other)) << "the player doesn't own the car";
  chest.mustOwnRestrictedCar = false;
  chest.restrictedCarIgnoresGarageLevel = true;
  EXPECT_EQ(mayContain(other), other->unlockType == eUnlockType::UserLevel);
  EXPECT_FALSE(mayContain(Data_Cars::car().escort()));
  chest.restrictedCars = {};
  for (const Row<DCar> car : Data_Cars::car()) {
    const bool needsHigherLevel = car->unlockType == eUnlockType::UserLevel && car->userUnlockLevel > user().UserLevel();
    if (needsHigherLevel) {
      EXPECT_FALSE(mayContain(car)) << car->id;
    }
  }
  chest.caseType = eCaseType::IAP;
  EXPECT_TRUE(mayContain(other)) << "the level doesn't matter for bought cases";
}

TEST_F(Cases, HoldEachRarityAsOftenAsTheHelpSays) {
  constexpr int count = 2000;
  Data_Cars::car().escort()->IsPlayable = false;  // owners of event cars find their cards, too
  for (const std::string id : {"RunnerUp", "Common", "Rare", "Legendary"}) {
    const server::CaseOdds odds = server::CalculateCaseOdds(id, user().UserLevel());
    std::map<eRarity, int> casesWith;
    for (int i = 0; i < count; ++i) {
      std::set<eRarity> found;
      const auto rewards = CaseRewardGenerator::GenerateCaseRewards(DCase::GetCase(id), nullptr);
      for (auto& [reward, amount] : rewards->AllRewards())
        if (dynamic_cast<DCar*>(reward.Get())) found.insert(reward->rarity);
      for (const eRarity rarity : found) ++casesWith[rarity];
    }
    for (size_t rarity = 0; rarity < odds.size(); ++rarity)
      EXPECT_NEAR(casesWith[eRarity(rarity)] / double(count), odds[rarity], .06) << id << ": " << server::rarities[rarity];
  }
}

TEST_F(Cases, HoldTheCardsThatTheyPromise) {
  const auto expectPromisedCards = [](const auto& sheet) {
    for (Row<DCase> row : sheet) {
      const auto rewards = CaseRewardGenerator::GenerateCaseRewards(row, nullptr);
      std::map<eRarity, int> held;
      for (auto& [reward, amount] : rewards->AllRewards())
        if (dynamic_cast<DCar*>(reward.Get())) held[reward->rarity] += amount;
      for (int rarity = int(eRarity::Common); rarity <= int(eRarity::Legendary); ++rarity)
        EXPECT_GE(held[eRarity(rarity)], CaseRewardGenerator::GetGuaranteedCards(eRarity(rarity), *row, nullptr).value_or(0))
            << row->id << " " << rarity;
    }
  };
  expectPromisedCards(Data_Common::SlotCases());
  expectPromisedCards(Data_Common::InstantCases());
}

TEST_F(Cases, HoldNoCardsOfACarThatNeedsNoMore) {
  UnrestrictedCase chest;
  const auto mayHold = [&](int cards) {
    Value profile = ReadJson(existingPlayer);
    profile.EditMap()["cars"].EditMap()["g1"].Set("upgrade", 10000);
    profile.EditMap()["items"].Set("u_civic", cards);
    Start(WriteJson(profile).c_str());
    return CaseRewardGenerator::IsCarValidForGeneration(&chest, Data_Cars::car().civic());
  };
  const int enough = Data_Upgrades::Settings().Globals()->maxExcessCarCards;
  EXPECT_TRUE(mayHold(enough));
  EXPECT_FALSE(mayHold(enough + 1));
}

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
    Give(("{\"missionCaseCount\": " + std::to_string(claimed) + "}").c_str());
    return cases().GetNextMissionCase();
  };
  EXPECT_EQ(next(0), order.Item(0)->missionCase);
  EXPECT_EQ(next(order.Length()), order.Item(order.Length() - 1)->missionCase);
}

// The session ends while a case is being opened, and the callback is never called.
TEST_F(Cases, CanBeOpenedAgainInTheNextSession) {
  Give(someCases);
  Refuse("caseClaimSlot", ErrorCode::ACCOUNT_NOT_LOGGEDIN);
  const Callback neverCalled(this, [](Row<DServerCall>, int) { ADD_FAILURE() << "the game itself has reacted"; });
  cases().AttemptToClaimSlot(2, neverCalled);
  EXPECT_TRUE(world::Await([] { return Data_Common::ServerCalls().caseClaimSlot()->CanStartCall(); }));
  EXPECT_TRUE(cases().HasGeneratedCaseRewards());
  Start(existingPlayer);
  EXPECT_FALSE(cases().HasGeneratedCaseRewards());
}

TEST_F(Cases, TolerateANegativeCount) {
  Give(R"({"slotCaseCount": -7})");
  EXPECT_TRUE(cases().GetNextSlotCaseType() != eCaseType::None) << "each race needs the next case, so there must always be one";
}

TEST_F(Cases, StoreCasesHaveContentsChosenByTheServer) {
  Give(someCases);
  const Row<DServerCall> call = Data_Common::ServerCalls().caseGetAll();
  const auto answer = [&](const char* json) {
    Answer("caseGetAll", json);
    AwaitAnswer([&](auto callback) { call->Call(engine::Value::List{}, callback); });
  };
  answer(R"({"caseItems": {"c_Cash": 50}, "caseID": "Store_Rare"})");
  cases().ParseStoreGeneratedCasesData(call, ErrorCode::SUCCESS);
  EXPECT_EQ(cases().GeneratedCase()->Case, Data_Common::InstantCases().Store_Rare());
  EXPECT_EQ(cases().GetNextPendingInstantCase(), cases().GeneratedCase());

  answer(R"({"openedCaseID": 4, "cases": [{"slotNumber": 1, "empty": 1},
      {"slotNumber": 4, "caseID": "Epic", "caseType": "Epic", "contents": {"items": {"c_Cash": 70}}}]})");
  server.Calls();
  cases().ParseStoreSlotGeneratedCasesData(call, ErrorCode::SLOT_CASE_ALREADY_OPENED);
  EXPECT_EQ(Slots(), "- Rare… Epic! Epic ") << "the other slots keep their cases";
  EXPECT_TRUE(cases().HasGeneratedCaseRewards());
  EXPECT_EQ(cases().GeneratedCase(), cases().GetSlotCase(3));
  EXPECT_TRUE(world::Await([&] { return Sent("caseClearSlot")["caseSlotID"].AsInt() == 4; }));

  answer(R"({"pendingCases": {"m": {"type": "LevelUp", "contents": {"items": {"c_Cash": 5}}}}})");
  cases().ParseNewServerCasesData(call, ErrorCode::SUCCESS, true);
  EXPECT_FALSE(cases().AreAnyInstantCasesPending());
  EXPECT_EQ(cases().PendingDelayedCases(), 1);
  cases().LoadLocalCache();
  EXPECT_FALSE(cases().AreAnyInstantCasesPending()) << "the case is no longer delayed after a restart";
  EXPECT_THAT(Storage::GetArray<std::string>("pendingDelayedCases"), testing::ElementsAre("m"));
}
