// The missions on the player's board: receiving, claiming and skipping them. StoryMissionsTest.cpp covers those of the story.
#include <set>
#include "tests/profile/Missions.h"

// ---- new missions

TEST_F(Missions, AreNotRequestedBeforeNewOnesAreDue) {
  EXPECT_EQ(Update(), ErrorCode::SUCCESS);
  EXPECT_THAT(server.TakeCalls(), testing::Not(testing::HasSubstr("missions")));
}

// The game has chosen missions for all slots. The server has accepted two of them.
struct NewMissions : Missions {
  Value chosen;  // by the server's number of the slot

  NewMissions() {
    // All slots are free, since the only mission on the board is claimed.
    Answer("missionsGet", BoardForNewMissions({{1, "SpecialOps_04", {{"status", "claimed"}}}}));
    Answer("missionsAdd", Board({{0, "SpecialOps_01"}, {1, "SpecialOps_05"}}));
    EXPECT_EQ(Update({.forceRefresh = true}), ErrorCode::SUCCESS);
    chosen = Sent("missionsAdd")["missions"];
  }
  Row<DMission> ChosenFor(int slot) const { return DMission::GetMission(chosen[std::to_string(slot + 1)]["missionID"].AsText()); }
};

TEST_F(NewMissions, FillAllFreeSlotsWithoutRepetition) {
  std::set<std::string> ids;
  for (auto& [slot, mission] : chosen.AsMap()) ids.insert(mission["missionID"].AsText());
  EXPECT_EQ(int(ids.size()), MissionsData().TotalAllowedMissions());
}

TEST_F(NewMissions, IncludeTheStoryAndAVersusRace) {
  EXPECT_EQ(ChosenFor(storySlot), story->chapters[0]->storyMissions[0]);
  EXPECT_EQ(ChosenFor(versusSlot)->gameMode, "Versus_4p");
}

TEST_F(NewMissions, AreOnTheBoardIfTheServerAcceptsThem) {
  EXPECT_EQ(MissionsData().ActiveMissions(), 2);
  EXPECT_TRUE(MissionsData().AreAnyMissionsUnseen());
}

// The home screen requests the missions, and the player opens the board before the answer arrives.
TEST_F(Missions, AnUpdateDuringAnotherWaitsForIt) {
  Answer("missionsGet", BoardForNewMissions());
  Answer("missionsAdd", Board({{0, "SpecialOps_01"}}));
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
    Receive(BoardForNewMissions());
    Refuse("missionsAdd", error);
    Answer("missionsGet", Board({{0, "SpecialOps_01"}}));
    EXPECT_EQ(Update(), error);
    EXPECT_EQ(MissionsData().ActiveMissions(), 1) << "the game hasn't loaded the missions that the server has";
    EXPECT_EQ(Update(), ErrorCode::SUCCESS) << "the game has sent new missions again";
    Allow("missionsAdd");
  }
}

// ---- claiming

TEST_F(Missions, PayTheirGold) {
  Receive(Board({{0, "SpecialOps_01", {{"points", 1}}}}));
  const int gold = InSlot(0)->GetGoldAmount();
  EXPECT_GT(gold, 0);
  Claim(InSlot(0));
  EXPECT_EQ(Sent("missionsClaim")["items"]["c_Gold"].AsInt(), gold);
}

TEST_F(Missions, PayTheirCards) {
  Receive(Board({{0, "SpecialOps_04", {{"points", 1}}}}));
  const int cards = InSlot(0)->GetCardsAmount();
  EXPECT_GT(cards, 0);
  Claim(InSlot(0));
  EXPECT_EQ(Sent("missionsClaim")["items"]["u_civic"].AsInt(), cards) << "the civic is the player's only common car";
}

TEST_F(Missions, HaveTheSameDifficultyAfterARestart) {
  Receive(Board({{0, "SpecialOps_01", {{"difficulty", 500'000}, {"carTier", "Tier3"}}}}));
  const int difficulty = InSlot(0)->DifficultyPI();
  MissionsData().LoadLocalCache();
  EXPECT_EQ(InSlot(0)->DifficultyPI(), difficulty) << "the difficulty, which depends on the permitted cars, has changed";
}

TEST_F(Missions, CanBeClaimedOnce) {
  Receive(Board({{0, "SpecialOps_01", {{"points", 1}}}}));
  EXPECT_TRUE(MissionsData().AreAnyMissionsClaimable());
  Receive(Board({{0, "SpecialOps_01", {{"points", 1}, {"status", "claimed"}}}}));
  EXPECT_FALSE(MissionsData().AreAnyMissionsClaimable());
  MissionsData().LoadLocalCache();
  EXPECT_FALSE(MissionsData().AreAnyMissionsClaimable()) << "after a restart";
}

TEST_F(Missions, AClaimWhoseAnswerWasLostIsPaidOnce) {
  Receive(Board({{0, "SpecialOps_01", {{"points", 1}}}}));
  Refuse("missionsClaim", ErrorCode::MISSION_ALREADY_CLAIMED);  // the game sends the claim again
  Answer("missionsGet", Board({{0, "SpecialOps_01", {{"status", "claimed"}}}}));
  Answer("profileGetInventory", R"({"items": {"c_Gold": 44}})");
  EXPECT_EQ(Claim(InSlot(0)), ErrorCode::SUCCESS);
  EXPECT_FALSE(MissionsData().AreAnyMissionsClaimable());
  EXPECT_EQ(User().Gold(), 44) << "the reward was added to the server's amount";
}

// ---- skipping

TEST_F(Missions, ASkipOutOfSyncReloadsThem) {
  Receive(Board({{randomSlot, "SpecialOps_01"}}));
  Refuse("missionsSkip", ErrorCode::MISSION_SKIP_OUT_OF_SYNC);
  Answer("missionsGet", Board({{randomSlot, "SpecialOps_05"}}));
  EXPECT_EQ(Skip(InSlot(randomSlot)), ErrorCode::MISSION_SKIP_OUT_OF_SYNC);
  EXPECT_EQ(InSlot(randomSlot)->Mission()->id, "SpecialOps_05") << "the game hasn't loaded the server's mission";
}

TEST_F(Missions, SkippingBecomesFreeAgain) {
  constexpr int waitingTime = 100;  // s
  const Value skip =
      Value::Map{{"next", sessionStart + waitingTime}, {"maxFreeMissionsSkip", 1}, {"freeAvailable", 0}, {"numberUsed", 1}};
  Receive(Board({}, {{"missionsTimers", Value::Map{{"skip", skip}}}}));
  EXPECT_FALSE(MissionsData().IsSkipFree());
  EXPECT_GT(MissionsData().SkipCost(), 0);
  world::Frames(waitingTime + 2, /*elapsed=*/1);
  EXPECT_TRUE(MissionsData().IsSkipFree());
  EXPECT_EQ(MissionsData().SkipCost(), 0);
}
