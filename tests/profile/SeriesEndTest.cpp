#include "engine/interface/Template.h"
#include "game/data/sheets/common/ServerCalls.h"
#include "game/data/sheets/events/ChainEvents.h"
#include "game/data/sheets/series/Series.h"
#include "game/meta/events/ChainEventInfo.h"
#include "game/meta/events/SpecialEventInfo.h"
#include "game/profile/UserGarageData.h"
#include "game/profile/UserProgressData.h"
#include "game/profile/server/ErrorCode.h"
#include "tests/profile/Player.h"
#include "tests/toolkit/framework/Interface.h"
#include "toolkit/framework/UIPopupManager.h"
#include "toolkit/framework/UIScreenManager.h"

// A series that lent a car has ended, and the home screen detects it.
struct SeriesOver : Player, testing::WithParamInterface<bool> {};

TEST_P(SeriesOver, LeavesItsCarToTheWinner) {
  const bool isWon = GetParam();
  Value profile = engine::ReadJson(existingPlayer);
  profile.EditMap()["cars"].EditMap()["g2"].Set("loanExpires", 1'799'999'000);
  profile.Set("specialEvents",
      Value::Map{{"1",
          Value::Map{{"stringID", "HeroEscort"}, {"instanceID", 5}, {"carID", "g2"}, {"startDate", 1'799'000'000},
              {"endDate", 1'799'999'000}, {isWon ? "complete" : "expired", 1}}}});
  Start(engine::WriteJson(profile).c_str());
  engine::Templates::Make("ui/UI", nullptr)->Get<UIScreenManager>()->SetEnabled(false);
  const UserGarageData& garage = user().GarageData();
  ASSERT_TRUE(garage.IsCarInGarage("escort", LoanedCars::Include));
  ASSERT_FALSE(garage.IsCarInGarage("escort", LoanedCars::Exclude));
  const int points = user().LevelPoints();

  Refuse("raceSpecialEventAcknowledge", ErrorCode::UNKNOWN_ERROR);
  user().ProgressData().CheckSpecialEventsCompletion();
  EXPECT_TRUE(world::Await([] { return Data_Common::ServerCalls().raceSpecialEventAcknowledge()->CanStartCall(); }));
  world::Play(2);  // the failure sends the player back to the start screen
  ASSERT_TRUE(garage.IsCarInGarage("escort", LoanedCars::Include)) << "the car stays until the server has confirmed the end";
  Allow("raceSpecialEventAcknowledge");
  Answer("raceSpecialEventAcknowledge",
      isWon ? R"({"won": 1})" : R"({"won": 0, "pendingCases": {"p": {"type": "LevelUp", "category": "instant"}}})");
  user().ProgressData().CheckSpecialEventsCompletion();
  const auto popup = [] { return UIPopupManager::Instance()->GetPopupInstance(UIPopupType::SpecialEvent_Complete); };
  ASSERT_TRUE(world::Await([&] { return bool(popup()); }));
  world::Play(2);
  popup()->ClosePopup();
  EXPECT_TRUE(world::Await([&] { return !popup(); }));
  EXPECT_EQ(UIScreenManager::CurrentScreen() == UIScreenType::Rewards, !isWon) << "the consolation is opened at once";
  EXPECT_EQ(garage.IsCarInGarage("escort", LoanedCars::Include), isWon);
  EXPECT_EQ(garage.IsCarInGarage("escort", LoanedCars::Exclude), isWon);
  EXPECT_EQ(user().LevelPoints() > points, isWon) << "its upgrades count for the player's level";
}
INSTANTIATE_TEST_SUITE_P(WonOrNot, SeriesOver, testing::Bool());

TEST_F(Player, ClaimsTheCaseOfASeriesChapterOnce) {
  const Row<DSpecialEvent> series = Data_Series::Series().HeroEscort();
  const Row<DLadderRound> chapter = series->rounds[0];
  Value profile = engine::ReadJson(existingPlayer);
  profile.Set("specialEvents",
      Value::Map{{"1",
          Value::Map{{"stringID", series->id}, {"instanceID", 5}, {"carID", "g2"}, {"startDate", 1'799'999'000},
              {"endDate", 1'800'900'000}, {"pendingPrize", "SeriesChapterEscort_Round01"},
              {"progress", Value::Map{{chapter->id, Value::Map{{"userProgress", int(chapter->races.size())}}}}}}}});
  Start(engine::WriteJson(profile).c_str());
  engine::Templates::Make("ui/UI", nullptr)->Get<UIScreenManager>()->SetEnabled(false);
  const auto event = [&] { return user().ProgressData().GetSpecialEventInfo(series); };
  ASSERT_TRUE(event()->ClaimableCase());
  EXPECT_EQ(event()->ClaimableCaseRound(), chapter) << "the case belongs to the completed chapter";
  Answer("caseSetPending",
      R"({"pendingCases": {"p": {"caseID": "SeriesChapterEscort_Round01", "type": "SeriesChapter", "category": "instant"}}})");
  event()->ClaimCase();
  EXPECT_TRUE(world::Await([] { return UIScreenManager::CurrentScreen() == UIScreenType::Rewards; }))
      << "the rewards screen isn't opened";
  EXPECT_EQ(Sent("caseSetPending")["caseID"].AsText(), "SeriesChapterEscort_Round01");
  EXPECT_FALSE(event()->ClaimableCase());
}

TEST_F(Interface, TheCaseOfAChainEventIsOpenedImmediately) {
  GameServerDouble server;
  server.SetAnswer([](const GameServerDouble::Request& request) {
    const engine::Value prize =
        engine::ReadJson(R"({"type": "LevelUp", "category": "instant", "contents": {"items": {"c_Cash": 5}}})");
    return GameServerDouble::Ok(request, {{"status", "ok"}, {"pendingCases", engine::Value::Map{{"p", prize}}}});
  });
  Storage::ServerSettings().SetServerURL(server.Address());
  ChainEventInfo event(Data_Events::ChainEvents().Item(0));
  event.ParseServerData(engine::Value::Map{{"entered", 1}, {"state", "completed"}});
  event.Claim({});
  EXPECT_TRUE(world::Await([] { return UIScreenManager::CurrentScreen() == UIScreenType::Rewards; }));
}
