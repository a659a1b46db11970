/*
 * Runs the game's own classes against a server in the same process, and checks the objects that
 * the game builds from the answers. The fixture shifts the server's clock, then logs a new player
 * in and loads the events; each test then looks an event up by its row and reads or changes it
 * through the game's interface. Calls that change something on the server are waited for, and the
 * event is often looked up again afterwards.
 */
#include "game/data/races/DLevel.h"
#include "game/data/sheets/cars/car.h"
#include "game/data/sheets/common/ServerCalls.h"
#include "game/data/sheets/events/ChainEvents.h"
#include "game/data/sheets/gameplay/Challenges.h"
#include "game/data/sheets/gameplay/Versus.h"
#include "game/data/sheets/series/Series.h"
#include "game/meta/events/ChainEventInfo.h"
#include "game/meta/events/ChallengeInfo.h"
#include "game/meta/events/SpecialEventInfo.h"
#include "game/meta/versus/VersusInfo.h"
#include "game/profile/UserData.h"
#include "game/profile/UserGarageData.h"
#include "game/profile/UserProgressData.h"
#include "game/profile/server/ServerSettings.h"
#include "tests/ServerAnswers.h"
#include "tests/server/EventsTest.h"

namespace {

// Checks that the game understands what the server says about events. A series, chain events and a sponsor's turn have begun an
// hour ago.
struct EventsInGame : testing::Test {
  static constexpr int64_t hour = ServerTest::hour, day = ServerTest::day;
  // Declared before the server, so that it exists while the server starts. The destructor reads it
  // before any member is destroyed, so what is logged while the server shuts down isn't checked.
  world::CapturedLog logged;
  server::GameServer server;

  EventsInGame() {
    server.Start(/*port=*/0, engine::Files::DataFolder());
    const int64_t now = std::time(nullptr);
    // NextStart returns a time after now, even if a period begins right now, so the shift is
    // always forward. Ten days into a period of 224 days, it is 214 days and an hour. It is
    // reckoned from this machine's clock, so it is right only for a server whose time hasn't been
    // shifted yet.
    server.PassTime(NextStart(EventsTest::allEventsPeriod, now) + hour - now);
    StartGame();
  }
  // Runs after each test, so a test also fails if its own checks pass but an error was logged on
  // the way.
  ~EventsInGame() override {
    for (auto& line : logged.lines) EXPECT_FALSE(line.starts_with("error")) << line;
  }
  // Starts the game with a new player, who gets a civic.
  void StartGame() const {
    // The address is known only once the server has started, and must be set before the first call
    // below. The steps depend on each other: the login needs the initialised user, and the car
    // needs a logged-in player.
    Storage::ServerSettings().SetServerURL(server.Address());
    AwaitSuccess([&](auto callback) { User().InitUserAndServer(callback); });
    AwaitSuccess([&](auto callback) { User().LoginGuest(callback, {.age = 30, .didConsentToGDPR = true}); });
    AwaitSuccess([&](auto callback) { User().GarageData().AddMissingDefaultCar(Data_Cars::car().civic(), callback); });
    AwaitSuccess([&](auto callback) { User().ProgressData().RefreshLiveEvents(callback); });
  }

  static UserData& User() { return Storage::User(); }
  static auto Civic() { return User().GarageData().GetTypeOfCarFromGarage(Data_Cars::car().civic(), LoanedCars::Exclude); }
  // Returns the parameters of the call that starts a race: race, car, level and number of drivers.
  static engine::Value::List StartOf(const ChallengeInfo& challenge) {
    // The values have no names, so their order must stay the one that the call expects.
    return {challenge.Race()->id, Civic()->GUID(), challenge.Race()->Level()->id, 1};
  }
  // Returns what the game knows about an event; null if the event isn't held now.
  template <class T> static engine::Shared<T> Info(Row<DGameMode> mode) { return User().ProgressData().GetEventInfo<T>(mode); }
};

// ---- daily challenges

TEST_F(EventsInGame, ChallengesCanBeDriven) {
  const auto challenge = Info<ChallengeInfo>(Data_Gameplay::Challenges().Daily_Distance());
  ASSERT_TRUE(challenge);
  EXPECT_TRUE(challenge->Race());
  EXPECT_TRUE(challenge->IsInProgress());
  EXPECT_TRUE(challenge->CanEarnCash());
}

TEST_F(EventsInGame, ChallengesHaveALeaderboard) {
  const auto players = Info<ChallengeInfo>(Data_Gameplay::Challenges().Daily_Distance())->TopPlayers();
  // Places can be empty, so both are checked before they are used; the assertion ends the test
  // instead of reading a null.
  ASSERT_TRUE(players[0] && players[3]);
  EXPECT_GT(players[0]->Score(), players[3]->Score());
  EXPECT_TRUE(players[0]->Car());
}

// The player has driven and recorded a challenge, and so is among the best players.
struct RecordedChallenge : EventsInGame {
  // Initialised after the base class has loaded the events, but before the race below is driven.
  // FetchGhosts later updates the players through this same object.
  const engine::Shared<ChallengeInfo> challenge = Info<ChallengeInfo>(Data_Gameplay::Challenges().Daily_Distance());

  RecordedChallenge() {
    auto& calls = Data_Common::ServerCalls();
    // The server names the race here. Both the result and the recording must carry this id, so the
    // three calls can't change places.
    const std::string race = AnswerTo(calls.raceStart_Daily(), StartOf(*challenge))["raceID"].AsText();
    constexpr int won = 1, stars = 0, gridPosition = 1, finishTime = 60'000, finishPosition = 1, crashes = 0, score = 5;
    AnswerTo(calls.raceEnd_Daily(), {race, won, stars, gridPosition, finishTime, finishPosition, crashes, score});
    constexpr const char* recording = "UmVjb3JkaW5n";  // Base64 of "Recording"; the server doesn't interpret it
    AnswerTo(calls.raceSaveGhost(), {race, recording});
  }
  // Fetches the recordings, and returns the best players who have one.
  std::vector<ChallengeInfo::Player> FetchGhosts() {
    challenge->GetTopPlayersGhosts();
    // The request takes no callback, so the end of the call can only be seen by polling this flag.
    EXPECT_TRUE(world::Await([] { return !ChallengeInfo::GetTopPlayersGhostsServerCallInProgress(); }));
    std::vector<ChallengeInfo::Player> drivers;
    for (auto& player : challenge->TopPlayers())
      if (player && player->Ghost()) drivers.push_back(player);
    return drivers;
  }
};

TEST_F(RecordedChallenge, TheBestPlayersDriveAlong) {
  const auto drivers = FetchGhosts();
  // Only the fixture's player has sent a recording. The other players on the leaderboard have
  // none, and FetchGhosts leaves them out.
  ASSERT_EQ(drivers.size(), 1u);
  EXPECT_EQ(drivers[0]->Ghost()->userName, drivers[0]->UserName());
  EXPECT_TRUE(drivers[0]->Ghost()->ghostURL.starts_with("http")) << "the game can't fetch the recording";
}

TEST_F(RecordedChallenge, TheServerCanHideTheBestPlayers) {
  // Sets the switch directly rather than through an answer. The fixture has sent a recording,
  // which the test above finds, so an empty list here is due to the switch.
  ServerSettings::HideChallengeGhosts = true;
  EXPECT_TRUE(FetchGhosts().empty());
}

// The sponsor's turn, which lasts a week, ends while the player is choosing a car. A minute later, the home screen refreshes the
// events in the background.
TEST_F(EventsInGame, ASponsorsRaceCanStillStartShortlyAfterItsLastDay) {
  Row<DChallenge> sponsored;  // the sponsor's challenge that is held now
  // Info is null for a challenge that isn't held now, which leaves the sponsor whose turn it is.
  // If several matched, the last would be taken.
  for (const Row<DChallenge> challenge : Data_Gameplay::Challenges())
    if (challenge->hasSponsor && Info<ChallengeInfo>(challenge)) sponsored = challenge;
  ASSERT_TRUE(sponsored);
  // Must precede the refresh below: the player is in this challenge, and the test expects its info
  // to be there still, although the turn is over.
  User().ProgressData().currentGameMode = sponsored;
  // The fixture stopped an hour into the turn. Another 7 days less that hour reach its end, and 60
  // s more lie just behind it.
  server.PassTime(7 * day - hour + 60);
  AwaitSuccess([&](auto callback) { User().ProgressData().RefreshLiveEvents(callback); });

  const auto challenge = Info<ChallengeInfo>(sponsored);
  ASSERT_TRUE(challenge);
  // Without this, the test could pass with a challenge that is still running, and would say
  // nothing about a late start.
  ASSERT_TRUE(challenge->HasEnded());
  const auto start = Data_Common::ServerCalls().raceStart_Daily();
  AwaitSuccess([&](auto callback) { start->Call(StartOf(*challenge), callback); });
  EXPECT_TRUE(start->ContainsKey("raceEnds")) << "the race doesn't count any more";
}

// ---- series

TEST_F(EventsInGame, ASeriesLendsItsCar) {
  const Row<DGameMode> escort = Data_Series::Series().HeroEscort();
  const auto series = Info<SpecialEventInfo>(escort);
  ASSERT_TRUE(series);
  ASSERT_TRUE(series->IsInProgress());
  ASSERT_FALSE(series->HasEnteredEvent());
  AwaitSuccess([&](auto callback) { series->SetupSpecialEventCar(callback); });
  // Looks the event up again, to check what the game holds after the call.
  const auto lent = Info<SpecialEventInfo>(escort)->Car();
  ASSERT_TRUE(lent);
  EXPECT_TRUE(lent->IsSpecialCar());
  EXPECT_TRUE(lent->IsDataInitialised());
  EXPECT_EQ(lent->DCar(), Row<DCar>(Data_Cars::car().escort()));
  EXPECT_TRUE(series->CurrentRace());
}

// ---- chain events

TEST_F(EventsInGame, ChainEventsHavePrizes) {
  const auto event = Info<ChainEventInfo>(Data_Events::ChainEvents().VorlanEasy());
  ASSERT_TRUE(event);
  // The checks below read the first two prizes, so one prize wouldn't be enough.
  ASSERT_GT(event->Prizes().size(), 1u);
  EXPECT_GT(event->Prizes()[0].caseInfo->maxCommon, 0);
  EXPECT_LT(event->Prizes()[0].percentage, event->Prizes()[1].percentage);
}

TEST_F(EventsInGame, AChainEventsFirstChapterUnlocksTheSecond) {
  const auto first = Info<ChainEventInfo>(Data_Events::ChainEvents().VorlanEasy());
  const auto second = Info<ChainEventInfo>(Data_Events::ChainEvents().VorlanMedium());
  ASSERT_TRUE(first && second);
  EXPECT_EQ(first->Chapter(), 1);
  EXPECT_GT(first->ChaptersCount(), 1);
  // The second chapter can be looked up before the first is completed, and names the first as its
  // condition.
  EXPECT_EQ(second->Requirements().chainEventRequired, first);
  EXPECT_GT(second->EntryCost(), 0);
}

TEST_F(EventsInGame, ChainEventsCanBeJoined) {
  const Row<DGameMode> vorlan = Data_Events::ChainEvents().VorlanEasy();
  const auto event = Info<ChainEventInfo>(vorlan);
  ASSERT_TRUE(event);
  ASSERT_TRUE(event->IsInProgress());
  ASSERT_FALSE(event->HasEnteredEvent());
  AwaitSuccess([&](auto callback) { event->Join(callback); });
  const auto joined = Info<ChainEventInfo>(vorlan);
  ASSERT_TRUE(joined);
  ASSERT_TRUE(joined->HasEnteredEvent());
  ASSERT_TRUE(joined->GetNextRace());
  EXPECT_EQ(joined->GetNextRace()->id, "VorlanEasy_Race01");
}

// ---- versus

TEST_F(EventsInGame, VersusFindsOpponents) {
  const Row<DVersus> mode = Data_Gameplay::Versus().Versus_4p();
  // The car is chosen first, then the race is set, and only then are opponents loaded.
  mode->SelectCar(Civic());
  const auto versus = Info<VersusInfo>(mode);
  ASSERT_TRUE(versus);
  EXPECT_EQ(versus->TierID(), "Versus_4p_League01");
  versus->SetInitialVersusRace();
  AwaitSuccess([&](auto callback) { versus->LoadVersusOpponents(callback); });
  EXPECT_TRUE(versus->HasOpponents());
  for (auto& opponent : versus->Opponents()) {
    // An opponent can be null. This is false then, so the && in the next line doesn't reach the
    // Ghost() of a null.
    const bool isGamesOwnDriver = opponent && opponent->UserID() < 0;  // the ids of players are positive
    EXPECT_FALSE(isGamesOwnDriver && opponent->Ghost()->aiAvatar.empty()) << "a driver has no picture";
  }
}

}  // namespace
