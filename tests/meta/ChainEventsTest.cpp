/*
 * Checks how a chain event, a series of races driven in order, derives its state from the server's
 * data. The fixture takes the first chain of the game's data, wraps it in an event and adds that
 * to the user's progress. Tests then pass maps shaped like server answers to ParseServerData and
 * read back the next race, the progress, the prize or the state. One test builds the progress of a
 * single race directly, and another reads the objective text, which takes only the race and so
 * depends on the event being registered with the user.
 */
#include "game/data/sheets/events/ChainEvents.h"
#include "game/meta/events/EventInfos.h"
#include "game/profile/UserData.h"
#include "game/profile/UserProgressData.h"
#include "tests/meta/Events.h"

using engine::Value;

struct Chain : Events {
  const Row<DChainEvent> chain = Data_Events::ChainEvents().Item(0);
  const engine::Shared<ChainEventInfo> event = engine::MakeShared<ChainEventInfo>(chain);
  Chain() { Storage::User().ProgressData().AddEventInfo(event); }

  // The player's scores in a race, as the server sends them. See ChainEventProgressData.
  struct Scores {
    int previous = 0;
    int current = notDriven;
    int best = 0;
    // Not 0, since 0 is a valid score that completes a race.
    static constexpr int notDriven = -1;
    Value ToValue() const { return Value::Map{{"previous", previous}, {"current", current}, {"best", best}}; }
  };
  // Scores are matched to races by position and sent under the race's id. The list may be shorter
  // than the chain, but not longer, since it indexes chain->races.
  void SetScores(const std::vector<Scores>& scoresByRace) {
    Value::Map progress;
    for (size_t i = 0; i < scoresByRace.size(); ++i) progress[chain->races[i]->id] = scoresByRace[i].ToValue();
    event->ParseServerData(Value::Map{{"progress", progress}});
  }
};

TEST_F(Chain, IsInProgressBetweenItsDates) {
  event->ParseServerData(Value::Map{{"dateStart", openingTime - 60}, {"dateEnd", openingTime + 60}});
  EXPECT_TRUE(event->IsInProgress());
  // This reaches dateEnd exactly: the end itself no longer belongs to the event.
  GoTo(60);
  EXPECT_FALSE(event->IsInProgress());
}

TEST_F(Chain, RacesAreDrivenInOrder) {
  // The empty entries are races not driven yet. Only the first of them becomes Current; the one
  // after it stays Locked.
  SetScores({{.current = 1200, .best = 1500}, {}, {}});
  EXPECT_EQ(event->GetNextRace(), chain->races[1]);
  using State = ChainEventProgressData::ProgressState;
  EXPECT_EQ(event->Progress()[0]->State(), State::Completed);
  EXPECT_EQ(event->Progress()[1]->State(), State::Current);
  EXPECT_EQ(event->Progress()[2]->State(), State::Locked);
}

TEST_F(Chain, AScoreOfZeroCompletesARace) {
  SetScores({{.current = 0}, {}});
  EXPECT_EQ(event->GetNextRace(), chain->races[1]);
}

TEST_F(Chain, ARunIsANewBestIfItBeatsThePreviousOne) {
  const struct {
    Scores scores;
    bool isNewBest;
    // The distance from this run to the best: 1500 - 1200 = 300. A race that hasn't been driven
    // has 0, not 1501, although its current score is -1.
    int missingToBest;
  } runs[] = {
      {.scores = {.previous = 0, .current = 1200, .best = 1200}, .isNewBest = true, .missingToBest = 0},
      {.scores = {.previous = 1500, .current = 1200, .best = 1500}, .isNewBest = false, .missingToBest = 300},
      {.scores = {.previous = 1500, .current = 1800, .best = 1800}, .isNewBest = true, .missingToBest = 0},
      {.scores = {.previous = 1500, .best = 1500}, .isNewBest = false, .missingToBest = 0},
  };
  for (auto& [scores, isNewBest, missingToBest] : runs) {
    ChainEventProgressData run(chain->GetRace(chain->races[0]->id), scores.ToValue());
    run.CheckState(/*isCurrent=*/false);
    EXPECT_EQ(run.IsNewBest(), isNewBest) << scores.current;
    EXPECT_EQ(run.GetImprovement(), missingToBest) << scores.current;
  }
}

TEST_F(Chain, TheObjectiveMentionsTheBestDistance) {
  for (const int best : {0, 1500}) {  // m
    SetScores({{.previous = best, .best = best}});
    const std::string text = DRace::GetRaceObjectiveText(chain->races[0]);
    const bool hasDistance = text.find("<size") != text.npos;  // the unit of the distance has smaller letters
    EXPECT_EQ(hasDistance, best > 0) << text;
  }
}

TEST_F(Chain, AwardsItsPrizeAtTheEnd) {
  const struct {
    const char* state;
    bool hasPrize;
  } cases[] = {{"open", false}, {"completed", true}, {"expired", true}};
  for (auto& [state, hasPrize] : cases) {
    // The same event parses all three answers, so each state must replace the one before. An
    // expired event still has its prize.
    event->ParseServerData(Value::Map{{"entered", 1}, {"state", state}});
    EXPECT_TRUE(event->HasEnteredEvent());
    EXPECT_EQ(event->HasPrize(), hasPrize) << state;
  }
}

TEST_F(Chain, IsLockedInAnUnknownState) {
  event->ParseServerData(Value::Map{{"state", "Completed"}});
  EXPECT_EQ(event->State(), ChainEventInfo::EventState::Locked) << "the known states are in lower case";
}
