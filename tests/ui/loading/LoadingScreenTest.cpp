/*
 * Opens and closes the loading screen with different kinds of races and checks its texts, faces,
 * colours and fading. A test prepares rows of the data sheets, hands the race to the screen, and
 * then opens it; the race data must be set before the opening that is to show it, and counts for
 * that opening only. Helpers build races, leaders and event progress in the form the game gets
 * them from its sheets and its server. Time passes only through world::Play, so the moments of
 * each check are exact.
 */
#include "engine/core/Assets.h"
#include "game/data/sheets/events/ChainEvents.h"
#include "game/data/sheets/gameplay/Challenges.h"
#include "game/data/sheets/gameplay/TrainingRaces.h"
#include "game/data/sheets/gameplay/Versus.h"
#include "game/data/sheets/gameplay/VersusRaces.h"
#include "game/data/sheets/missions/StoryMissions.h"
#include "game/meta/events/ChainEventInfo.h"
#include "game/meta/events/EventInfos.h"
#include "game/profile/Profile.h"
#include "game/profile/UserData.h"
#include "game/profile/UserProgressData.h"
#include "game/profile/UserSettingsData.h"
#include "game/race/modes/DVersus.h"
#include "tests/toolkit/framework/Interface.h"
#include "toolkit/widgets/StringHelpers.h"
#include "ui/loading/LoadingScreen.h"

using namespace engine;

namespace {

struct LoadingScreenTest : Interface {
  LoadingScreenTest() : Interface(Start::BeforeFirstFrame) {  // the interface creates the loading screen in its first frame
    // The template has to be in place before the first frame is played, because the screen is
    // built from it then.
    Templates::SetText("screens/LoadingScreen", ReadAsset("templates/screens/LoadingScreen.json"));
    world::Play(3);
    loading = UIScreenManager::GetScreen<LoadingScreen>(UIScreenType::Loading);
  }
  void Open() {
    UIScreenManager::ShowLoadingScreen(true, Transition::Animated);
    world::Play(1);
  }
  // The caller chooses the time, because a screen with race information stays readable for a while
  // before it fades.
  void Close(double seconds) {
    UIScreenManager::ShowLoadingScreen(false, Transition::Animated);
    world::Play(seconds);
  }
  float Alpha() const { return loading->canvasGroup->Alpha(); }
  // The qualified name is needed, since this method hides the function of the same name.
  std::vector<std::string> Texts() const { return ::Texts(loading->object); }
  bool HaveAllFaces() const {  // including the player
    // Rows that are switched off need no face. The result is also true without any rows, so a test
    // should check separately that there are some.
    return std::ranges::all_of(loading->object->All<LoadingLeaderboardEntry>(Scope::Descendants),
        [](auto& row) { return !row->object->IsSwitchedOn() || AvatarIn(row->object); });
  }

  Ref<LoadingScreen> loading;
};

// Changes a mission's race: it has the given number of rivals, and the player drives a Skyline. All rows return to their original
// values after each test.
Row<DRace> RaceWith(int rivals) {
  const Row<DMission> mission = Data_Missions::StoryMissions().Item(0);
  const Row<DRace> race = mission->race;
  race->gameMode = mission;
  race->carOverride = "Car=skylineR34";
  race->raceMode = DRace::eRaceMode::RaceAI;
  race->requiredTakedowns = 0;
  race->numberOfOpponents = rivals;
  // Comes last, when the race has all its values.
  race->SetAsCurrentRace(1);
  return race;
}

// Describes a player of the leaderboard in the server's format.
Value Leader(int place, int64_t user, const char* name) {
  // The score is an integer division: place 1 has 9000, place 2 has 4500, and place 1200 has 7.
  // The place must not be 0.
  return Value::Map{{"position", place}, {"userID", user}, {"name", name}, {"scoreDetails", Value::Map{{"score", 9000 / place}}}};
}

TEST_F(LoadingScreenTest, RaceInformationCanBeReadBeforeTheRace) {
  const Row<DRace> race = RaceWith(7);
  loading->SetRaceData(race);
  Open();
  EXPECT_THAT(Texts(), testing::IsSupersetOf({"Race", "opponents", "+2 more", race->GetRaceDescription().c_str()}));
  // One entry is the player's. Of the 7 rivals, the rest that doesn't fit is summed up as "+2
  // more".
  EXPECT_EQ(loading->object->All<LoadingLeaderboardEntry>(Scope::Descendants).size(), 1 + UI::LoadingRaceModule::maxOpponentsShown);
  EXPECT_TRUE(HaveAllFaces());
  const std::vector<std::string> tip = ::Texts(loading->object->FindDescendant("HotTips"));
  EXPECT_TRUE(std::ranges::any_of(tip, [](auto& text) { return text.size() > 20; })) << "no tip is shown";
  Close(1.8);
  // The screen is still opaque 1.8 s after the request to close, and must be gone one second
  // later.
  EXPECT_GE(Alpha(), 1) << "the player has less than two seconds to read";
  world::Play(1);
  EXPECT_LE(Alpha(), 0);
  EXPECT_FALSE(loading->IsActive());

  Open();  // the next opening shows no race
  EXPECT_THAT(Texts(), testing::Not(testing::Contains("Race")));
  Close(.8);
  EXPECT_LE(Alpha(), 0);
}

// The race loader opens the screen without waiting until an earlier closing has ended.
TEST_F(LoadingScreenTest, StaysOpenIfItIsOpenedAgainWhileItCloses) {
  Open();
  // Long enough to begin the closing, but too short to end it.
  Close(.1);
  const Row<DRace> race = RaceWith(7);
  loading->SetRaceData(race);
  screens->StartRoutine(loading->SetScreenState(UIScreenBase::ScreenState::Open, {}));
  // Long enough for the earlier closing to run out. If it were still active, it would hide the
  // screen within this time.
  world::Play(4);
  EXPECT_TRUE(loading->IsActive());
  EXPECT_GE(Alpha(), 1);
  EXPECT_THAT(Texts(), testing::Contains(race->GetRaceDescription()));
}

TEST_F(LoadingScreenTest, ATouchEndsTheReadingTime) {
  loading->SetRaceData(RaceWith(7));
  Open();
  Close(.2);
  Input::TouchDown(0, {500, 500});
  world::Play(.8);
  // Only 1 s has passed since the request to close. Without the touch, the screen would still be
  // opaque at 1.8 s.
  EXPECT_LE(Alpha(), 0);
  Input::TouchUp(0);
}

TEST_F(LoadingScreenTest, TutorialRacesLoadBehindABlackScreen) {
  const Ref<Image> backdrop = loading->object->FindDescendant("Backdrop")->Get<Image>();
  loading->SetRaceData(Data_Gameplay::TrainingRaces().Item(0));
  Open();
  EXPECT_EQ(backdrop->GetColor(), Color(0, 0, 0, 1));
  // A short time is enough, as there is nothing to read in this case.
  Close(.8);
  Open();  // opens between two screens
  // The black must not stick to the backdrop when the next opening has no race.
  EXPECT_EQ(backdrop->GetColor(), Color(1, 1, 1, 1));
}

// Gives a daily challenge these leaders. you: the player's own entry
void SetLeaders(Row<DChallenge> mode, const Value::List& leaders, const Value& you) {
  const auto challenge = MakeShared<ChallengeInfo>(mode);
  // The challenge is registered first and filled afterwards through the same shared object.
  Progress().AddEventInfo(challenge);
  challenge->ParseServerData(Value::Map{{"currentRound", Value::Map{{"leaders", leaders}}}});
  // The player's entry is passed separately, because the player may be far below the listed
  // leaders.
  challenge->UpdateYourPlayerLeaderboardData(you);
}

TEST_F(LoadingScreenTest, ThePlayersOwnRowComesLastAmongAChallengesLeaders) {
  const Row<DChallenge> mode = Data_Gameplay::Challenges().Daily_Takedown();
  // Uses the stored user ID, so that the entry among the leaders can be recognised as the
  // player's.
  const Value you = Leader(1, Storage::User().UserID(), "Ada");
  SetLeaders(mode, {you, Leader(2, 22, "Bea"), Leader(3, 23, "Cleo")}, you);
  const Row<DRace> race = RaceWith(0);
  // RaceWith made a mission's race against rivals. The mode and the type of the race are replaced
  // here, before the screen reads them.
  Progress().currentGameMode = mode;
  race->raceMode = DRace::eRaceMode::Takedown;
  loading->SetRaceData(race);
  Open();
  std::vector<std::string> ranks;  // from top to bottom
  for (auto& row : loading->object->FindDescendant("PlayersContainer")->All<LoadingLeaderboardEntry>(Scope::Descendants))
    ranks.push_back(TextOf(row->object, "RankLabel"));
  // The player has the first rank but stands below the others, and isn't listed twice.
  EXPECT_THAT(ranks, testing::ElementsAre("02", "03", "01"));
  EXPECT_TRUE(HaveAllFaces());
  EXPECT_THAT(Texts(), testing::Contains("4,500")) << "a takedown challenge doesn't show its points";
  EXPECT_THAT(::Texts(loading->object->FindDescendant("PlayerEntry")), testing::IsSupersetOf({"YOU", "9,000", "01"}));
}

// Describes the player's progress in a chain event, in the server's format. best: best score in this race, from an earlier attempt;
// 0: none
Value ChainProgress(const DRace& race, int best) {
  constexpr int notStarted = -1;
  const Value::Map scores{{"current", notStarted}, {"previous", best}, {"best", best}};
  return Value::Map{{"progress", Value::Map{{race.id, scores}}}};
}

TEST_F(LoadingScreenTest, AChainEventRaceShowsTheScoreToBeat) {
  const struct {
    const char* event;
    int best;
    std::string name, objective;
  } races[] = {{"VorlanEasy", 0, "WHITE CLOUD", "SURVIVE AS LONG AS YOU CAN IN THE MOUNTAINS OF SIBERIA"},
      {"VorlanEasy", 4200, "WHITE CLOUD", "BEAT YOUR BEST DISTANCE: 4.2km"},
      {"DreskEasy", 17, "FREEWAY FURY", "BEAT YOUR BEST: " + StringHelpers::MakeYellow("17") + "  <sprite name=Takedown_Icon>"}};
  // The expected distance is in kilometres: 4200 m is shown as 4.2km.
  UserSettingsData::SetMetricUnits(true);
  for (auto& [event, best, name, objective] : races) {
    const Row<DChainEvent> mode = Data_Events::ChainEvents().Item(event);
    const auto eventProgress = MakeShared<ChainEventInfo>(mode);
    // One event occurs twice with different best scores, so the progress of the previous round
    // must be removed first.
    Progress().ClearCachedChainEvents();
    Progress().AddEventInfo(eventProgress);
    const Row<DRace> race = mode->races[0];
    eventProgress->ParseServerData(ChainProgress(*race, best));
    mode->SetAsCurrent(race);
    loading->SetRaceData(race);
    Open();
    EXPECT_THAT(Texts(), testing::IsSupersetOf({name, objective}));
    // Closes completely, including the time for reading, before the next round opens the screen
    // again.
    Close(4);
  }
}

// For each driver: face, name, car; then the rarity and level of the car, and its performance index.
TEST_F(LoadingScreenTest, ListsTheOpponentsOfARace) {
  const Row<DRace> raceWithRivals = RaceWith(2);
  loading->SetRaceData(raceWithRivals);
  Open();
  // The picture is chosen by the level of the race.
  EXPECT_EQ(loading->object->FindDescendant("LevelImage")->Get<Image>()->Sprite(), "track/" + raceWithRivals->level);
  EXPECT_EQ(Shown(loading->object->FindDescendant("Drivers")),
      "face/1 | YOU black | <b>SKYLINE GT-R R34</b> Nissan black | Garage/card_rarityBadge_legendary | 1 black | 834 black | "
      "opponents | "  // the heading
      "face/144 | Lotus | <b>FIREBIRD TRANS AM</b> Pontiac | Garage/card_rarityBadge_common | 1 | 758 | "
      "face/245 | Denver | <b>CHALLENGER R/T</b> Dodge | Garage/card_rarityBadge_uncommon | 1 | 758");
}

// For each driver: rank, face, name; then the kind of challenge and the score.
TEST_F(LoadingScreenTest, ListsTheLeadersOfADailyChallenge) {
  const Row<DChallenge> mode = Data_Gameplay::Challenges().Daily_Distance();
  // The player is outside the list, and place 1200 appears as 1000+. The scores are metres, shown
  // in miles with two decimals cut off: 9000 is 5.59, 4500 is 2.79, and the player's 7 is 0.00.
  SetLeaders(mode, {Leader(1, 21, "Ada"), Leader(2, 22, "Bea")}, /*you=*/Leader(1200, Storage::User().UserID(), "Eve"));
  const Row<DRace> run = mode->races[0];
  run->gameMode = mode;
  run->carOverride = "Car=mini";
  mode->SetAsCurrent(run);
  loading->SetRaceData(run);
  Open();
  EXPECT_EQ(Shown(loading->object->FindDescendant("Texts")),
      "race/Distance yellow | Distance | Cross checkpoints for cash and extra time");
  EXPECT_EQ(Shown(loading->object->FindDescendant("Drivers")),
      "face/1 | YOU black | <b>JOHN COOPER WORKS</b> Mini black | icon/cup black | race/Distance black | 0.00 mi black | "
      "1000+ black | Leaderboard | Distance | "
      "01 | face/1 | Ada | race/Distance | 5.59 mi | "
      "02 | face/1 | Bea | race/Distance | 2.79 mi");
}

// The player is about to race against recorded drives.
TEST_F(LoadingScreenTest, ListsTheDriversOfRecordedRivals) {
  const Row<DVersus> versus = Data_Gameplay::Versus().Versus_4p();
  const Row<DRace> race = Data_Gameplay::VersusRaces().Item(0);
  race->gameMode = versus;
  race->carOverride = "Car=mini";
  race->SetAsCurrentRace(1);
  const auto bea = MakeShared<OpponentLeaderboardData>(22, "Bea", "US", "", 1);
  // The car and the 640 of the recording return in the expected row, as the name of the car and
  // the last number.
  bea->SetGhost(MakeShared<DGhost>(22, "Bea", DGhost::Descriptor("Car=civic"), 640));
  // The empty entry must be skipped without leaving a row behind.
  versus->opponents = {nullptr, bea};  // one recording is missing
  loading->ParseHistoryTag(race);      // as the race loader does
  Open();
  EXPECT_EQ(Shown(loading->object->FindDescendant("PlayersContainer")),
      "face/1 | Bea | <b>CIVIC EJ1</b> Honda | Garage/card_rarityBadge_common | 1 | 640");
  EXPECT_TRUE(HaveAllFaces());
}

TEST_F(LoadingScreenTest, HidesForOneOpeningOnly) {
  LoadingScreen::HideLoaderOnNextScreenTransition(true);
  Open();
  EXPECT_TRUE(loading->IsActive());
  // The screen is active and does its work, but can't be seen.
  EXPECT_EQ(Alpha(), 0);
  Close(.5);
  Open();
  // The request was used up by the first opening, so this one is visible again.
  EXPECT_GE(Alpha(), 1);
}

}  // namespace
