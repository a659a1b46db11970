/*
 * Checks how a series of rounds works out its position from the server's data: which round and
 * race come next, which rounds are complete and which are open at a given time. SetProgress turns
 * numbers of completed races into a server answer and hands it to the event, so it has to run
 * before the event is asked. GoTo then moves the time. The dialogue test asks the series itself
 * and needs neither.
 */
#include "game/data/dialogue/DConvoData.h"
#include "game/data/sheets/series/Series.h"
#include "game/meta/events/EventInfos.h"
#include "tests/meta/Events.h"

using engine::Value;

struct SeriesRounds : Events {
  static constexpr int roundLength = 1000;  // s
  const Row<DSpecialEvent> series = Data_Series::Series().HeroEscort();
  const std::vector<Row<DLadderRound>>& rounds = series->rounds;
  SpecialEventInfo event{series};

  static int RaceCount(Row<DLadderRound> round) { return int(round->races.size()); }

  // completedRaces: in the first rounds
  void SetProgress(const std::vector<int>& completedRaces) {
    Value::Map progress;
    // The keys are round ids, so {2} gives only the first round an entry and {} sends an empty
    // map. The list must not be longer than rounds.
    for (size_t i = 0; i < completedRaces.size(); ++i) progress[rounds[i]->id] = Value::Map{{"userProgress", completedRaces[i]}};
    event.ParseServerData(Value::Map{
        {"startDate", openingTime}, {"endDate", openingTime + 900'000}, {"roundLength", roundLength}, {"progress", progress}});
  }
};

TEST_F(SeriesRounds, ContinueWithTheNextRace) {
  const struct {
    int completedRaces;
    int round;
    int race;
  } cases[] = {
      {.completedRaces = 0, .round = 0, .race = 0},
      {.completedRaces = 2, .round = 0, .race = 2},
      {.completedRaces = RaceCount(rounds[0]), .round = 1, .race = 0},
  };
  for (auto& [completedRaces, round, race] : cases) {
    SetProgress({completedRaces});
    EXPECT_EQ(event.CurrentRoundIndex(), round) << completedRaces << " completed races";
    EXPECT_EQ(event.CurrentRaceIndex(), race) << completedRaces << " completed races";
  }
}

TEST_F(SeriesRounds, HaveNoNextRaceOnceAllAreCompleted) {
  std::vector<int> all;
  for (Row<DLadderRound> round : rounds) all.push_back(RaceCount(round));
  SetProgress(all);
  // The current round stays at the last one; only the race becomes null.
  EXPECT_EQ(event.CurrentRound(), rounds.back());
  EXPECT_FALSE(event.CurrentRace());
}

TEST_F(SeriesRounds, AreCompleteAfterTheirLastRace) {
  SetProgress({RaceCount(rounds[0]), RaceCount(rounds[1])});
  EXPECT_EQ(event.GetLastCompletedRound(), rounds[1]) << "its case is the one that the player sees";
  EXPECT_TRUE(event.IsRoundComplete(1));
  // The third round has no entry in the progress, which counts as not complete.
  EXPECT_FALSE(event.IsRoundComplete(2));
  EXPECT_TRUE(event.IsRoundComplete(int(rounds.size()))) << "there is no such round, so nothing is left to do";
}

TEST_F(SeriesRounds, BeginWithTheirOwnDialogueOrInSilence) {
  // Entries belong to rounds by position: the empty second one means silence, while the third
  // round has none.
  series->roundStart = {"Toyota86_RaceStart01", ""};
  series->banterRaceStart = {"Toyota86_RaceStart02"};
  const auto dialogueOf = [&](int round) { return series->GetRaceStartDialogue(rounds[round]->races.front()); };
  EXPECT_EQ(dialogueOf(0)->id, "Toyota86_RaceStart01");
  EXPECT_FALSE(dialogueOf(1));
  EXPECT_EQ(dialogueOf(2)->id, "Toyota86_RaceStart02") << "rounds without an entry use banter";
}

TEST_F(SeriesRounds, BecomeAvailableOneAfterAnother) {
  SetProgress({});
  // Of the three rounds, only round 0 is open at 999 s, rounds 0 and 1 at 1001 s, and all at 2001
  // s.
  for (const int second : {1, roundLength - 1, roundLength + 1, 2 * roundLength + 1}) {
    GoTo(second);
    for (int round = 0; round < 3; ++round)
      EXPECT_EQ(event.IsRoundAvailable(rounds[size_t(round)]), second > round * roundLength)
          << round << " after " << second << " s";
  }
}
