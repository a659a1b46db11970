// The missions on the player's board: receiving, claiming and skipping them. SpecialOps_01 pays gold, SpecialOps_04 cards.
#include "game/profile/UserInventoryData.h"
#include "tests/profile/Missions.h"

using engine::ReadJson;

// ---- new missions

TEST_F(Missions, AreNotRequestedBeforeNewOnesAreDue) {
  EXPECT_EQ(Update(), ErrorCode::SUCCESS);
  EXPECT_THAT(server.TakeCalls(), testing::Not(testing::HasSubstr("missions")));
}

TEST_F(Missions, NewOnesFillEmptyAndClaimedSlots) {
  Answer("missionsGet", Board({{2, "SpecialOps_04", {{"status", "claimed"}}}}, NewMissions::AreDue));
  Answer("missionsAdd", Board({{1, "SpecialOps_01"}, {2, "SpecialOps_05"}}));
  EXPECT_EQ(Update({.forceRefresh = true}), ErrorCode::SUCCESS);
  constexpr size_t slots = 5;
  const Value sent = Sent("missionsAdd")["missions"];
  ASSERT_EQ(sent.Count(), slots);
  std::set<std::string> ids;
  for (auto& [slot, mission] : sent.AsMap()) ids.insert(mission["missionID"].AsText());
  EXPECT_EQ(ids.size(), slots) << "a mission was chosen twice";
  EXPECT_EQ(sent["1"]["missionID"].AsText(), FirstStoryMission());
  // The third slot is for versus races.
  const Row<DMission> third = DMission::GetMission(sent["3"]["missionID"].AsText());
  EXPECT_EQ(third->gameMode, "Versus_4p");

  EXPECT_EQ(MissionsData().ActiveMissions(), 2) << "the board has missions that the server hasn't accepted";
  EXPECT_TRUE(MissionsData().AreAnyMissionsUnseen());
}

// The home screen requests the missions, and the player opens the board before the answer arrives.
TEST_F(Missions, AnUpdateDuringAnotherWaitsForIt) {
  Answer("missionsGet", Board({}, NewMissions::AreDue));
  Answer("missionsAdd", Board({{1, "SpecialOps_01"}}));
  const int error = AwaitAnswer([](auto callback) {
    MissionsData().UpdateMissions({}, {.forceRefresh = true});
    MissionsData().UpdateMissions(callback);
  });
  EXPECT_EQ(error, ErrorCode::SUCCESS);
  EXPECT_EQ(MissionsData().ActiveMissions(), 1);
}

// The server refuses missions that it already has, for example, if its first answer was lost and the game sends them again.
TEST_F(Missions, RefusedNewOnesAreNotSentAgain) {
  for (const int error : {ErrorCode::MISSION_ALREADY_SET, ErrorCode::MISSION_TIMER_NOT_READY}) {
    MissionsData().DeleteLocalCache();
    Receive(Board({}, NewMissions::AreDue));
    Refuse("missionsAdd", error);
    Answer("missionsGet", Board({{1, "SpecialOps_01"}}));
    EXPECT_EQ(Update(), error);
    EXPECT_EQ(MissionsData().ActiveMissions(), 1) << "the game hasn't loaded the missions that the server has";
    EXPECT_EQ(Update(), ErrorCode::SUCCESS);
    Allow("missionsAdd");
  }
}

// ---- claiming

struct StoryState {
  int chapter = 1;  // from 1
  int mission = 1;  // from 1
  int fillers = 0;  // missions that have to be played before the next one of the story
};
// Returns the progress of the campaign as the server sends it.
static engine::Value::Map StoryProgress(const StoryState& state) {
  using engine::Value;
  const Value progress = Value::Map{{"chapter", state.chapter}, {"progress", state.mission}, {"fillers", state.fillers}};
  return {{"missionsArcs", Value::Map{{"Campaign", progress}}}};
}

TEST_F(Missions, ClaimingOneAdvancesTheStory) {
  const auto& chapter = *story->chapters[0];
  const int lastMission = int(chapter.storyMissions.size()) - 1;
  const struct {
    int claimed;  // index in the first chapter
    const char* expectedProgress;
  } cases[] = {{.claimed = 0, .expectedProgress = R"({"progress": 2})"},
      {.claimed = lastMission, .expectedProgress = R"({"chapter": 2, "progress": 1})"}};
  for (auto [claimed, expectedProgress] : cases) {
    const std::string mission = chapter.storyMissions[size_t(claimed)]->id;
    Receive(Board({{1, mission, {{"points", 1}}}}, NewMissions::None, StoryProgress({.mission = claimed + 1})));
    ASSERT_TRUE(InSlot(0));
    EXPECT_EQ(Claim(InSlot(0)), ErrorCode::SUCCESS);
    const Value claim = Sent("missionsClaim");
    EXPECT_EQ(claim["arcProgress"]["Campaign"], ReadJson(expectedProgress));
    EXPECT_EQ(claim["items"]["c_Star"].AsInt(), InSlot(0)->GetStarsAmount());
    ASSERT_EQ(claim["characterRelations"].Count(), 1u);
    EXPECT_EQ(claim["characterRelations"].AsMap().begin()->second.AsInt(), 1)
        << "the relationship with the mission's character hasn't improved";
  }
}

TEST_F(Missions, ARefusedClaimDoesNotAdvanceTheStory) {
  Refuse("missionsClaim", someError);
  Receive(Board({{1, FirstStoryMission()}}));
  const Mission mission = InSlot(0);
  EXPECT_EQ(Claim(mission), someError);
  EXPECT_EQ(MissionsData().GetMissionArcProgress(story), 0);
  mission->SetProgress(1);
  EXPECT_TRUE(MissionsData().IsRequiredToSendMissions()) << "the mission can't progress any more";
}

TEST_F(Missions, TheProgressOfAStoryIsStoredLocally) {
  Receive(Board({}, NewMissions::None, StoryProgress({.chapter = 2, .mission = 3, .fillers = 1})));
  MissionsData().LoadLocalCache();  // at the next start, the server omits data that the device has stored
  EXPECT_EQ(MissionsData().GetMissionArcChapter(story), 1);
  EXPECT_EQ(MissionsData().GetMissionArcProgress(story), 2);
  EXPECT_EQ(MissionsData().GetNumberOfFillersForArc(story), 1);
}

TEST_F(Missions, PayWhatTheyPromise) {
  for (const char* id : {"SpecialOps_01", "SpecialOps_04"}) {
    Receive(Board({{1, id, {{"points", 1}}}}));
    const Mission mission = InSlot(0);
    EXPECT_GT(mission->GetGoldAmount() + mission->GetCardsAmount(), 0);
    Claim(mission);
    int cards = 0;
    const Value items = Sent("missionsClaim")["items"];
    for (auto& [item, amount] : items.AsMap()) cards += item.starts_with("u_") ? amount.AsInt() : 0;
    EXPECT_EQ(cards, mission->GetCardsAmount());
    EXPECT_EQ(items["c_Gold"].AsInt(), mission->GetGoldAmount());
  }
}

TEST_F(Missions, HaveTheSameDifficultyAfterARestart) {
  Receive(Board({{1, "SpecialOps_01", {{"difficulty", 500'000}, {"carTier", "Tier3"}}}}));
  const int difficulty = InSlot(0)->DifficultyPI();
  MissionsData().LoadLocalCache();
  EXPECT_EQ(InSlot(0)->DifficultyPI(), difficulty) << "the difficulty, which depends on the permitted cars, has changed";
}

TEST_F(Missions, AClaimedOneStaysClaimedAfterARestart) {
  for (const bool isClaimed : {false, true}) {
    Receive(Board({{1, "SpecialOps_01", {{"points", 1}, {"status", isClaimed ? "claimed" : ""}}}}));
    EXPECT_EQ(MissionsData().AreAnyMissionsClaimable(), !isClaimed);
    MissionsData().LoadLocalCache();
    EXPECT_EQ(MissionsData().AreAnyMissionsClaimable(), !isClaimed) << "after a restart";
  }
}

TEST_F(Missions, AClaimWhoseAnswerWasLostIsPaidOnce) {
  Receive(Board({{1, "SpecialOps_01", {{"points", 1}}}}));
  Refuse("missionsClaim", ErrorCode::MISSION_ALREADY_CLAIMED);  // the game sends the claim again
  Answer("missionsGet", Board({{1, "SpecialOps_01", {{"status", "claimed"}}}}));
  Answer("profileGetInventory", R"({"items": {"c_Gold": 44}})");
  EXPECT_EQ(Claim(InSlot(0)), ErrorCode::SUCCESS);
  EXPECT_FALSE(MissionsData().AreAnyMissionsClaimable());
  EXPECT_EQ(User().Gold(), 44) << "the reward was added to the server's amount";
}

// ---- skipping

TEST_F(Missions, ASkippedStoryMissionIsReplacedByAFiller) {
  Receive(Board({{1, FirstStoryMission()}}));
  EXPECT_EQ(Skip(InSlot(0)), ErrorCode::SUCCESS);
  const Value sent = Sent("missionsSkip");
  EXPECT_TRUE(DMission::GetMission(sent["missions"]["1"]["missionID"].AsText())->IsFillerMission());
  EXPECT_EQ(sent["items"], ReadJson(R"({"c_Gold": 0})")) << "the first skip isn't free";
  EXPECT_EQ(MissionsData().GetNumberOfFillersForArc(story), story->fillersOnSkippingMission);
}

TEST_F(Missions, ARefusedSkipAddsNoFillers) {
  Receive(Board({{1, FirstStoryMission()}}));
  Refuse("missionsSkip", someError);
  EXPECT_EQ(Skip(InSlot(0)), someError);
  EXPECT_EQ(MissionsData().GetNumberOfFillersForArc(story), 0);
}

TEST_F(Missions, TheStoryContinuesAfterItsFillers) {
  constexpr int storySlot = 0, fillers = 2;
  MissionsData().SetFillersForArc(story, fillers);
  Skip(MissionsData().GenerateNewMission(storySlot, /*newMissions=*/{}));
  EXPECT_EQ(MissionsData().GetNumberOfFillersForArc(story), fillers) << "a skipped filler counts";
  for (int left = fillers; left > 0; --left) {
    const Mission filler = MissionsData().GenerateNewMission(storySlot, /*newMissions=*/{});
    EXPECT_TRUE(filler->Mission()->IsFillerMission()) << left;
    Claim(filler);
    EXPECT_EQ(Sent("missionsClaim")["arcProgress"]["Campaign"]["fillers"].AsInt(), left - 1);
  }
  EXPECT_EQ(MissionsData().GenerateNewMission(storySlot, /*newMissions=*/{})->Mission(), story->chapters[0]->storyMissions[0]);
}

TEST_F(Missions, ASkipOutOfSyncReloadsThem) {
  Receive(Board({{4, "SpecialOps_01"}}));
  Refuse("missionsSkip", ErrorCode::MISSION_SKIP_OUT_OF_SYNC);
  Answer("missionsGet", Board({{4, "SpecialOps_05"}}));
  EXPECT_EQ(Skip(InSlot(3)), ErrorCode::MISSION_SKIP_OUT_OF_SYNC);
  EXPECT_EQ(InSlot(3)->Mission()->id, "SpecialOps_05") << "the game hasn't loaded the server's mission";
}

TEST_F(Missions, SkippingBecomesFreeAgain) {
  // The next free skip comes 100 s after the session's start.
  Receive(R"({"missionsMeta": {"missions": {},
      "missionsTimers": {"skip": {"next": 1800000100, "maxFreeMissionsSkip": 1, "freeAvailable": 0, "numberUsed": 1}}}})");
  EXPECT_FALSE(MissionsData().IsSkipFree());
  EXPECT_GT(MissionsData().SkipCost(), 0);
  world::Frames(102, 1);  // 102 s
  EXPECT_TRUE(MissionsData().IsSkipFree());
  EXPECT_EQ(MissionsData().SkipCost(), 0);
}
