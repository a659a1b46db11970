#pragma once
#include <string>
#include <vector>
#include "game/data/sheets/gameplay/Versus.h"
#include "game/data/sheets/missions/MissionArcs.h"
#include "game/meta/missions/MissionData.h"
#include "game/meta/versus/VersusInfo.h"
#include "game/profile/UserMissionsData.h"
#include "game/profile/UserProgressData.h"
#include "game/profile/server/ErrorCode.h"
#include "tests/profile/Player.h"

// An existing player whose league has unlocked the missions. The mission board is empty until a test calls Receive.
struct Missions : Player {
  using Mission = UserMissionsData::Mission;
  using Goal = DMission::eGoalCondition;
  static constexpr int pointsForMissions = 400;  // points from versus races that unlock the missions

  // Slots of the mission board. The game and these tests count them from 0, the server from 1.
  static constexpr int storySlot = 0;
  static constexpr int versusSlot = 2;
  static constexpr int randomSlot = 3;  // for missions that belong neither to the story nor to versus races, like the next slot

  const Row<DMissionArc> story = Data_Missions::MissionArcs().Campaign();

  Missions() {
    Start(existingPlayer);
    const auto versus = engine::MakeShared<VersusInfo>(Data_Gameplay::Versus().Versus_4p());
    versus->ParseServerData(Value::Map{{"league", "Versus_4p_League01"}, {"score", pointsForMissions}});
    User().ProgressData().AddEventInfo(versus);
  }
  static UserMissionsData& MissionsData() { return User().MissionsData(); }
  static Mission InSlot(int slot) { return MissionsData().GetMissions().at(size_t(slot)); }

  // ---- the player's actions, which return the server's error code
  static int Update(MissionRefreshOptions options = {}) {
    return AwaitAnswer([&](auto callback) { MissionsData().UpdateMissions(callback, options); });
  }
  static int Claim(const Mission& mission) {
    return AwaitAnswer([&](auto callback) { MissionsData().ClaimMission(mission, callback); });
  }
  static int Skip(const Mission& mission) {
    return AwaitAnswer([&](auto callback) { MissionsData().SpendMissionSkip(mission, callback); });
  }

  // ---- the server's answers
  struct ServerMission {
    int slot;
    std::string id;
    Value::Map fields = {};  // further members of the mission, such as its progress, "points"
  };
  // Returns the section of the profile with these missions. moreFields: further members of "missionsMeta"
  static Value Board(const std::vector<ServerMission>& missions, const Value::Map& moreFields = {}) {
    Value slots = Value::Map{};
    for (auto& [slot, id, fields] : missions) {
      Value& mission = slots.Set(std::to_string(slot + 1), Value::Map{{"missionID", id}});
      for (auto& [name, value] : fields) mission.Set(name, value);
    }
    Value board = Value::Map{{"missionsTimers", engine::ReadJson(noNewMissions)}, {"missions", slots}};
    for (auto& [name, value] : moreFields) board.Set(name, value);
    return Value::Map{{"missionsMeta", board}};
  }
  // Returns the section for a board whose free slots the game has to fill with new missions.
  static Value BoardForNewMissions(const std::vector<ServerMission>& missions = {}) {
    return Board(missions, {{"missionsTimers", engine::ReadJson(newMissionsAreDue)}});
  }
  // Makes the game fetch its missions, and the server send this board.
  void Receive(const Value& board) {
    Answer("missionsGet", board);
    Update({.forceRefresh = true});
    Answer("missionsGet", "{}");  // later requests don't change the missions
    server.ForgetCalls();
  }

 private:
  // "value": 1 if the game may choose new missions now. "next": the time at which it may do so later; 0 if there is none.
  static constexpr const char* noNewMissions = R"({"missionsRefresh": {"value": 0, "next": 0}})";
  static constexpr const char* newMissionsAreDue = R"({"missionsRefresh": {"value": 1, "next": 0}})";
};
