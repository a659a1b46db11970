#include "tests/server/Device.h"

using engine::Value;

namespace {

// Missions: adding, progress, rewards and skipping.
struct MissionsTest : PlayerTest {
  MissionsTest() {
    added = device.Call("missionsAdd",
        Value::Map{{"missions",
            Value::Map{{"1", Mission("Campaign_Chapter01_Mission_01")}, {"2", Mission("Random")}, {"3", Mission("BOSS_01")}}}});
  }
  static Value Mission(const char* id) {  // the server stores these values without interpreting them
    return Value::Map{{"missionID", id}, {"required", 3}, {"difficulty", 500000}, {"carName", nullptr}, {"carType", "Muscle"}};
  }
  // Reports the player's points in the mission in the second slot, and returns the server's answer to them.
  Value ReportPoints(const char* mission, int points) {
    const Value progress = Value::Map{{"missionID", mission}, {"points", points}, {"attempts", 1}};
    return device.Call(
        "sessionKeepAlive", Value::Map{{"missionsPoints", Value::Map{{"2", progress}}}})["missionsPoints"]["updates"];
  }
  Value SkipFirst(int price) {  // price in gold
    return device.Call("missionsSkip",
        Value::Map{{"missionSlot", 1}, {"missions", Value::Map{{"1", Mission("Campaign_Chapter01_Filler_01")}}},
            {"items", Value::Map{{"c_Gold", -price}}}});
  }
  Value added;  // the answer to adding three missions
};

TEST_F(MissionsTest, FurtherOnesHaveToWait) {
  const Value& missions = added["missionsMeta"]["missions"];
  EXPECT_EQ(missions.Count(), 3u);
  EXPECT_LE(missions["1"]["seed"].AsLong(), -2) << "seeds are from -99 to -2";
  EXPECT_EQ(missions["2"]["carType"].AsText(), "Muscle");
  device.Call("missionsAdd", Value::Map{{"missions", Value::Map{{"4", Mission("Random")}}}});
  EXPECT_EQ(device.error, ErrorCode::MISSION_TIMER_NOT_READY);
}

TEST_F(MissionsTest, KeepTheHighestProgress) {
  const Value first = ReportPoints("Random", 3)["2"];
  EXPECT_EQ(first["points"].AsLong(), 3);
  EXPECT_EQ(first["attempts"].AsLong(), 1);
  EXPECT_EQ(ReportPoints("Random", 1)["2"], first) << "a report from a device that knows less has lowered the progress";
  EXPECT_FALSE(ReportPoints("SpecialOps_01", 9).Has("2")) << "a late report about the mission that was in this slot before";
}

TEST_F(MissionsTest, PayOnceAndAdvanceTheStory) {
  const Value claim = Value::Map{{"missionSlot", 2}, {"items", Value::Map{{"c_Gold", 5}, {"c_Star", 30}}},
      {"arcProgress", Value::Map{{"Campaign", Value::Map{{"progress", 2}}}}},
      {"characterRelations", Value::Map{{"Char_Bastro", 34}}}, {"globalDifficulty", 510'000}};
  const Value claimed = device.Call("missionsClaim", claim);
  EXPECT_EQ(claimed["items"]["c_Star"].AsLong(), 30);
  const Value& state = claimed["missionsMeta"];
  EXPECT_EQ(state["missions"]["2"]["status"].AsText(), "claimed");
  EXPECT_EQ(state["missionsArcs"]["Campaign"]["progress"].AsLong(), 2);
  EXPECT_EQ(state["missionsCharacterRelations"]["Char_Bastro"].AsLong(), 34);
  EXPECT_EQ(state["globalDifficulty"].AsLong(), 510'000);
  device.Call("missionsClaim", claim);
  EXPECT_EQ(device.error, ErrorCode::MISSION_ALREADY_CLAIMED);
}

TEST_F(MissionsTest, AreCountedUntilTheNextBoss) {
  const auto claim = [&](int slot) {
    const Value claimed = device.Call("missionsClaim", Value::Map{{"missionSlot", slot}, {"items", Value::Map{}}});
    return claimed["missionsMeta"]["missionsBossCounter"].AsLong();
  };
  EXPECT_EQ(claim(2), 1);
  EXPECT_EQ(claim(3), 0) << "a boss restarts the count";
}

TEST_F(MissionsTest, SkippingDelaysTheStory) {
  const Value skipped = SkipFirst(0)["missionsMeta"];
  EXPECT_EQ(skipped["missionsArcs"]["Campaign"]["fillers"].AsLong(), 2);  // other missions before the story continues
  EXPECT_EQ(skipped["missions"]["1"]["missionID"].AsText(), "Campaign_Chapter01_Filler_01");
}

TEST_F(MissionsTest, OneADayIsSkippedForFree) {
  SkipFirst(0);
  EXPECT_EQ(device.error, ErrorCode::SUCCESS);
  SkipFirst(0);
  EXPECT_EQ(device.error, ErrorCode::MISSION_SKIP_OUT_OF_SYNC);
  SkipFirst(5);
  EXPECT_EQ(device.error, ErrorCode::SUCCESS);
  EXPECT_EQ(device.AmountOf("c_Gold"), startingGold - 5);
  server.PassTime(day + 1);
  SkipFirst(0);
  EXPECT_EQ(device.error, ErrorCode::SUCCESS);
}

// A forged game must not get new missions early by skipping claimed ones.
TEST_F(MissionsTest, ClaimedOnesCantBeSkipped) {
  device.Call("missionsClaim", Value::Map{{"missionSlot", 1}, {"items", Value::Map{}}});
  SkipFirst(0);
  EXPECT_EQ(device.error, ErrorCode::MISSION_SKIP_OUT_OF_SYNC);
}

// A player without missions.
struct MissionTimer : PlayerTest {};

TEST_F(MissionTimer, RepeatedCallsDontDelayNewMissions) {
  // "next": when new missions are due; "value": 1 if the game may add missions now
  const auto refreshTimer = [&] { return device.Call("missionsGet")["missionsMeta"]["missionsTimers"]["missionsRefresh"]; };
  const int64_t due = refreshTimer()["next"].AsLong(), wait = due - device.Call("sessionKeepAlive")["time"].AsLong();
  device.Call("missionsAdd", Value::Map{{"missions", Value::Map{{"1", Value::Map{{"missionID", "Random"}}}}}});
  constexpr int calls = 4;
  for (int call = 0; call < calls; ++call) {
    EXPECT_EQ(refreshTimer()["value"].AsLong(), 0) << call;
    server.PassTime(wait / calls + 1);
  }
  EXPECT_EQ(refreshTimer()["value"].AsLong(), 1);
}

}  // namespace
