#include "tests/server/ServerTest.h"

namespace {

// The game creates missions and reports the progress in them; the server stores both, and decides when new missions are due.
struct MissionsTest : PlayerTest {
  static constexpr int storySlot = 1, randomSlot = 2, bossSlot = 3;  // the slots of the player's missions

  MissionsTest() {
    AddMissions({{"1", Mission("Campaign_Chapter01_Mission_01")}, {"2", Mission("Random")}, {"3", Mission("BOSS_01")}});
  }
  static Value Mission(const char* id) { return Value::Map{{"missionID", id}, {"carType", "Muscle"}}; }
  void AddMissions(Value::Map missionsBySlot) { device.Call("missionsAdd", {{"missions", std::move(missionsBySlot)}}); }
  Value Stored() { return device.Call("missionsGet")["missionsMeta"]; }

  // Reports the player's points in the mission in the second slot. Returns what the server has stored; none if it ignores the
  // report.
  Value ReportPoints(const char* mission, int points) {
    const Value progress = Value::Map{{"missionID", mission}, {"points", points}, {"attempts", 1}};
    return device.Call("sessionKeepAlive", {{"missionsPoints", Value::Map{{"2", progress}}}})["missionsPoints"]["updates"]["2"];
  }
  // details: the reward, and changes of the story
  Value Claim(int slot, const Value::Map& details = {}) {
    return device.Call("missionsClaim", With({{"missionSlot", slot}}, details));
  }
  // Replaces the story mission by another mission, and returns the error code.
  int SkipStoryMission(int gold) {
    const Value replacement = Value::Map{{"1", Mission("Campaign_Chapter01_Filler_01")}};
    device.Call("missionsSkip", {{"missionSlot", storySlot}, {"missions", replacement}, {"items", Value::Map{{"c_Gold", -gold}}}});
    return device.error;
  }
};

// ---- new missions

TEST_F(MissionsTest, MissionsAreStoredWithASeed) {
  const Value missions = Stored()["missions"];
  EXPECT_EQ(missions.Count(), 3u);
  EXPECT_EQ(missions["2"]["missionID"].AsText(), "Random");
  EXPECT_EQ(missions["2"]["carType"].AsText(), "Muscle");
  EXPECT_LE(missions["2"]["seed"].AsLong(), -2) << "seeds are from -99 to -2";
}

TEST_F(MissionsTest, FurtherMissionsHaveToWait) {
  AddMissions({{"4", Mission("Random")}});
  EXPECT_EQ(device.error, ErrorCode::MISSION_TIMER_NOT_READY);
}

// The value of this timer is 1 from when new missions are due until the game has created them.
TEST_F(MissionsTest, CallsDontDelayNewMissions) {
  const auto refreshTimer = [this] { return Stored()["missionsTimers"]["missionsRefresh"]; };
  const int64_t nextRefresh = refreshTimer()["next"].AsLong();
  const int64_t wait = nextRefresh - device.Call("sessionLatencyTest")["time"].AsLong();
  AddMissions({{"4", Mission("Random")}});
  constexpr int calls = 4;
  for (int call = 0; call < calls; ++call) {
    EXPECT_EQ(refreshTimer()["value"].AsLong(), 0) << call;
    server.PassTime(wait / calls + 1);
  }
  EXPECT_EQ(refreshTimer()["value"].AsLong(), 1);
}

// ---- progress

TEST_F(MissionsTest, TheHighestProgressIsKept) {
  const Value progress = ReportPoints("Random", 3);
  EXPECT_EQ(progress["points"].AsLong(), 3);
  EXPECT_EQ(progress["attempts"].AsLong(), 1);
  EXPECT_EQ(ReportPoints("Random", 1), progress) << "a device that knows less has lowered the progress";
}

TEST_F(MissionsTest, LateReportsAboutAPreviousMissionAreIgnored) { EXPECT_TRUE(ReportPoints("SpecialOps_01", 9).IsNone()); }

// ---- claiming

TEST_F(MissionsTest, RewardsAreGivenOnce) {
  const Value::Map reward = {{"items", Value::Map{{"c_Gold", 5}, {"c_Star", 30}}}};
  const Value claimed = Claim(randomSlot, reward);
  EXPECT_EQ(claimed["items"]["c_Star"].AsLong(), 30);
  EXPECT_EQ(claimed["missionsMeta"]["missions"]["2"]["status"].AsText(), "claimed");
  Claim(randomSlot, reward);
  EXPECT_EQ(device.error, ErrorCode::MISSION_ALREADY_CLAIMED);
}

TEST_F(MissionsTest, ClaimsAdvanceTheStory) {
  const Value claimed = Claim(randomSlot,
      {{"arcProgress", Value::Map{{"Campaign", Value::Map{{"progress", 2}}}}},
          {"characterRelations", Value::Map{{"Char_Bastro", 34}}}, {"globalDifficulty", 510'000}});
  const Value& state = claimed["missionsMeta"];
  EXPECT_EQ(state["missionsArcs"]["Campaign"]["progress"].AsLong(), 2);
  EXPECT_EQ(state["missionsCharacterRelations"]["Char_Bastro"].AsLong(), 34);
  EXPECT_EQ(state["globalDifficulty"].AsLong(), 510'000);
}

TEST_F(MissionsTest, ClaimsAreCountedUntilTheNextBoss) {
  EXPECT_EQ(Claim(randomSlot)["missionsMeta"]["missionsBossCounter"].AsLong(), 1);
  EXPECT_EQ(Claim(bossSlot)["missionsMeta"]["missionsBossCounter"].AsLong(), 0);
}

// ---- skipping

TEST_F(MissionsTest, SkippingDelaysTheStory) {
  SkipStoryMission(/*gold=*/0);
  EXPECT_EQ(Stored()["missions"]["1"]["missionID"].AsText(), "Campaign_Chapter01_Filler_01");
  EXPECT_EQ(Stored()["missionsArcs"]["Campaign"]["fillers"].AsLong(), 2);  // other missions before the story continues
}

TEST_F(MissionsTest, OneMissionADayIsSkippedForFree) {
  constexpr int price = 5;  // gold for the second skip of a day
  EXPECT_EQ(SkipStoryMission(0), ErrorCode::SUCCESS);
  EXPECT_EQ(SkipStoryMission(0), ErrorCode::MISSION_SKIP_OUT_OF_SYNC);
  EXPECT_EQ(SkipStoryMission(price), ErrorCode::SUCCESS);
  EXPECT_EQ(device.AmountOf("c_Gold"), startingGold - price);
  server.PassTime(day + 1);
  EXPECT_EQ(SkipStoryMission(0), ErrorCode::SUCCESS);
}

// Otherwise, a forged game could get new missions early.
TEST_F(MissionsTest, ClaimedMissionsCantBeSkipped) {
  Claim(storySlot);
  EXPECT_EQ(SkipStoryMission(0), ErrorCode::MISSION_SKIP_OUT_OF_SYNC);
}

}  // namespace
