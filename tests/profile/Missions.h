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

// An existing player whose league has unlocked the missions. The game counts their slots from 0, the server from 1; the first slot
// belongs to the story.
struct Missions : Player {
  using Mission = UserMissionsData::Mission;
  static constexpr int pointsForMissions = 400;                         // points from versus races that unlock the missions
  static constexpr const char* anotherMission = "ChallengeMission_29";  // any mission other than the one under test
  const Row<DMissionArc> story = Data_Missions::MissionArcs().Campaign();

  Missions() {
    Start(existingPlayer);
    const auto versus = engine::MakeShared<VersusInfo>(Data_Gameplay::Versus().Versus_4p());
    versus->ParseServerData(Value::Map{{"league", "Versus_4p_League01"}, {"score", pointsForMissions}});
    User().ProgressData().AddEventInfo(versus);
  }
  static UserMissionsData& MissionsData() { return User().MissionsData(); }
  const std::string& FirstStoryMission() const { return story->chapters[0]->storyMissions[0]->id; }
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
    int slot;  // from 1
    std::string id;
    Value::Map fields = {};  // further members of the mission, such as its progress, "points"
  };
  enum class NewMissions { None, AreDue };
  // Returns the section of the profile with these missions. moreFields: further members of "missionsMeta", such as the progress of
  // the stories.
  static Value Board(
      const std::vector<ServerMission>& missions, NewMissions newMissions = NewMissions::None, const Value::Map& moreFields = {}) {
    Value slots = Value::Map{};
    for (auto& [slot, id, fields] : missions) {
      Value mission = Value::Map{{"missionID", id}, {"required", 1}};
      for (auto& [name, value] : fields) mission.Set(name, value);
      slots.Set(std::to_string(slot), mission);
    }
    // "value": 1 if the game may add missions now. "next": when it may do so later; 0: not scheduled.
    const Value refresh = Value::Map{{"value", int(newMissions == NewMissions::AreDue)}, {"next", 0}};
    Value board = Value::Map{{"missionsTimers", Value::Map{{"missionsRefresh", refresh}}}, {"missions", slots}};
    for (auto& [name, value] : moreFields) board.Set(name, value);
    return Value::Map{{"missionsMeta", board}};
  }
  // Has the game fetch its missions, and the server send this board. Forgets the calls so far.
  void Receive(const Value& board) {
    Answer("missionsGet", board);
    Update({.forceRefresh = true});
    Answer("missionsGet", "{}");  // later requests don't change the missions
    server.ForgetCalls();
  }
};
