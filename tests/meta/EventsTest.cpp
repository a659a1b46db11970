#include "game/data/sheets/events/LadderEvents.h"
#include "game/meta/events/EventInfos.h"
#include "tests/meta/Events.h"

// A ladder event stands for all events, which share these rules.
struct EventRounds : Events {
  LadderEventInfo event{Data_Events::LadderEvents().Item(0)};
};

TEST_F(EventRounds, RunByTheServersClock) {
  constexpr int64_t duration = 36'000;  // s
  event.ParseServerData(Round(/*number=*/3, /*start=*/0, /*end=*/duration));
  for (const int64_t second : {int64_t(60), duration - 1, duration}) {
    SCOPED_TRACE(second);
    GoTo(second);
    EXPECT_EQ(event.IsInProgress(), second < duration);
    EXPECT_EQ(event.HasEnded(), second == duration);
    EXPECT_EQ(event.TimeRemainingInSeconds(), float(duration - second));
  }
}

TEST_F(EventRounds, EndWhenTheServerSendsNoData) {
  event.ParseServerData(Round(/*number=*/3, /*start=*/0, /*end=*/36'000));
  event.ParseServerData(nullptr);
  EXPECT_FALSE(event.IsInProgress());
  EXPECT_EQ(event.TimeRemainingInSeconds(), 0);
}

// Players see the remaining time in red during the last tenth of a round.
TEST_F(EventRounds, ExpireSoonInTheirLastTenth) {
  EXPECT_FALSE(event.ExpiresSoon()) << "before the server has sent the times";
  event.ParseServerData(Round(/*number=*/9, /*start=*/0, /*end=*/1000));
  GoTo(899);
  EXPECT_FALSE(event.ExpiresSoon());
  GoTo(901);
  EXPECT_TRUE(event.ExpiresSoon());
  GoTo(1100);
  EXPECT_TRUE(event.ExpiresSoon()) << "after the end";
}

// Events also need a refresh after their first answer, since it may have only the times.
TEST_F(EventRounds, AreRefreshedEveryHalfAnHour) {
  const engine::Value round = Round(/*number=*/3, /*start=*/0, /*end=*/36'000);
  event.ParseServerData(round);
  EXPECT_TRUE(event.RequiresRefresh()) << "after the first answer";
  event.ParseServerData(round);
  GoTo(1799);
  EXPECT_FALSE(event.RequiresRefresh());
  GoTo(1801);
  EXPECT_TRUE(event.RequiresRefresh());
  event.SetAsRefreshing();
  EXPECT_FALSE(event.RequiresRefresh()) << "a refresh is running";
  event.ParseServerData(nullptr);
  EXPECT_TRUE(event.RequiresRefresh()) << "the event is over";
}

TEST_F(EventRounds, DontCountARaceThatOutlastsThem) {
  event.ParseServerData(Round(/*number=*/5, /*start=*/0, /*end=*/600));
  event.SetEventRaceStarted();
  EXPECT_FALSE(event.DidEventEndWhileRacing());
  GoTo(700);
  EXPECT_TRUE(event.DidEventEndWhileRacing());
  event.ParseServerData(Round(/*number=*/6, /*start=*/650, /*end=*/1250));
  EXPECT_TRUE(event.DidEventEndWhileRacing()) << "the next round has its own result";
  event.ResetLastRace();
  EXPECT_FALSE(event.DidEventEndWhileRacing());
}
