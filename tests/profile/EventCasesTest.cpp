// The cases of series and chain events.
#include "game/data/sheets/events/ChainEvents.h"
#include "game/data/sheets/series/Series.h"
#include "game/meta/events/ChainEventInfo.h"
#include "game/meta/events/SpecialEventInfo.h"
#include "game/profile/UserProgressData.h"
#include "tests/profile/Player.h"
#include "tests/toolkit/framework/PopupsOnly.h"

struct EventCases : Player {
  EventCases() { MakePopupsOnly(); }
  static bool HasOpenedRewards() {
    return world::Await([] { return UIScreenManager::CurrentScreen() == UIScreenType::Rewards; });
  }
};

TEST_F(EventCases, TheCaseOfASeriesChapterIsOpenedOnce) {
  const Row<DSpecialEvent> series = Data_Series::Series().HeroEscort();
  const Row<DLadderRound> chapter = series->rounds[0];
  const std::string prize = "SeriesChapterEscort_Round01";
  const Value completedChapter = Value::Map{{"userProgress", int(chapter->races.size())}};
  Value state = Value::Map{{"stringID", series->id}, {"instanceID", 5}, {"carID", "g2"}};
  state.Set("startDate", sessionStart - 1000);
  state.Set("endDate", sessionStart + 900'000);
  state.Set("progress", Value::Map{{chapter->id, completedChapter}});
  state.Set("pendingPrize", prize);
  Value profile = engine::ReadJson(existingPlayer);
  profile.Set("specialEvents", Value::Map{{"1", state}});
  Start(profile);
  const auto event = [&] { return User().ProgressData().GetSpecialEventInfo(series); };
  ASSERT_TRUE(event()->ClaimableCase());
  EXPECT_EQ(event()->ClaimableCaseRound(), chapter) << "the case belongs to the completed chapter";

  const Value pendingCase = Value::Map{{"caseID", prize}, {"type", "SeriesChapter"}, {"category", "instant"}};
  Answer("caseSetPending", Value::Map{{"pendingCases", Value::Map{{"p", pendingCase}}}});
  event()->ClaimCase();
  EXPECT_TRUE(HasOpenedRewards());
  EXPECT_EQ(Sent("caseSetPending")["caseID"].AsText(), prize);
  EXPECT_FALSE(event()->ClaimableCase());
}

TEST_F(EventCases, TheCaseOfAChainEventIsOpenedImmediately) {
  // LevelUp: any type of case that can be opened at once
  Answer("raceChainAcknowledge",
      R"({"pendingCases": {"p": {"type": "LevelUp", "category": "instant", "contents": {"items": {"c_Cash": 5}}}}})");
  ChainEventInfo event(Data_Events::ChainEvents().Item(0));
  event.ParseServerData(Value::Map{{"entered", 1}, {"state", "completed"}});  // entered: the player takes part
  event.Claim({});
  EXPECT_TRUE(HasOpenedRewards());
}
