// The cases that players win in series and chain events.
#include "game/data/sheets/events/ChainEvents.h"
#include "game/data/sheets/series/Series.h"
#include "game/meta/events/ChainEventInfo.h"
#include "game/meta/events/SpecialEventInfo.h"
#include "game/profile/UserProgressData.h"
#include "tests/profile/Player.h"
#include "tests/toolkit/framework/PopupsOnly.h"

struct EventCases : Player {
  EventCases() { MakePopupsOnly(); }
  static bool AwaitOpenedCase() {
    return world::Await([] { return UIScreenManager::CurrentScreen() == UIScreenType::Rewards; });
  }
};

// The player has won all races of a series' first chapter, and can claim a case for it.
struct SeriesCase : EventCases {
  static constexpr const char* caseID = "SeriesChapterEscort_Round01";
  const Row<DSpecialEvent> series = Data_Series::Series().HeroEscort();
  const Row<DLadderRound> chapter = series->rounds[0];

  SeriesCase() {
    const Value wonRaces = Value::Map{{"userProgress", int(chapter->races.size())}};
    const Value state = Value::Map{
        {"stringID", series->id},
        {"carID", "g2"},  // the escort that the series lends
        {"startDate", sessionStart - 1000},
        {"endDate", sessionStart + 900'000},
        {"progress", Value::Map{{chapter->id, wonRaces}}},
        {"pendingPrize", caseID},
    };
    Value profile = engine::ReadJson(existingPlayer);
    profile.Set("specialEvents", Value::Map{{"1", state}});
    Start(profile);
  }
  engine::Shared<SpecialEventInfo> Event() const { return User().ProgressData().GetSpecialEventInfo(series); }
};

TEST_F(SeriesCase, BelongsToTheCompletedChapter) {
  ASSERT_TRUE(Event()->ClaimableCase());
  EXPECT_EQ(Event()->ClaimableCase()->id, caseID);
  EXPECT_EQ(Event()->ClaimableCaseRound(), chapter);
}

TEST_F(SeriesCase, IsOpenedOnce) {
  const Value pendingCase = Value::Map{{"caseID", caseID}, {"type", "SeriesChapter"}, {"category", "instant"}};
  Answer("caseSetPending", Value::Map{{"pendingCases", Value::Map{{"p", pendingCase}}}});
  Event()->ClaimCase();
  EXPECT_TRUE(AwaitOpenedCase());
  EXPECT_EQ(Sent("caseSetPending")["caseID"].AsText(), caseID);
  EXPECT_FALSE(Event()->ClaimableCase()) << "the case can be claimed again";
}

TEST_F(EventCases, TheCaseOfAChainEventIsOpenedImmediately) {
  // LevelUp: any type of case that can be opened at once
  Answer("raceChainAcknowledge",
      R"({"pendingCases": {"p": {"type": "LevelUp", "category": "instant", "contents": {"items": {"c_Cash": 5}}}}})");
  ChainEventInfo event(Data_Events::ChainEvents().Item(0));
  event.ParseServerData(Value::Map{{"entered", 1}, {"state", "completed"}});  // entered: the player takes part
  event.Claim({});
  EXPECT_TRUE(AwaitOpenedCase());
}
