#pragma once
#include <string>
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
  const Row<DMissionArc> story = Data_Missions::MissionArcs().Campaign();

  Missions() {
    Start(existingPlayer);
    const auto races = engine::MakeShared<VersusInfo>(Data_Gameplay::Versus().Versus_4p());
    races->ParseServerData(Value::Map{{"league", "Versus_4p_League01"}, {"score", 400}});
    user().ProgressData().AddEventInfo(races);
  }
  static UserMissionsData& missions() { return user().MissionsData(); }
  static Mission InSlot(int slot) { return missions().GetMissions().at(size_t(slot)); }

  // ---- the player's actions, which return the server's error code
  static int Update(MissionRefreshOptions options = {}) {
    return AwaitAnswer([&](auto callback) { missions().UpdateMissions(callback, options); });
  }
  static int Claim(const Mission& mission) {
    return AwaitAnswer([&](auto callback) { missions().ClaimMission(mission, callback); });
  }
  static int Skip(const Mission& mission) {
    return AwaitAnswer([&](auto callback) { missions().SpendMissionSkip(mission, callback); });
  }

  // ---- the server's answers. moreFields: further JSON fields, with a comma before each
  static std::string MissionJson(int serverSlot, const std::string& id, const std::string& moreFields = "") {
    return "\"" + std::to_string(serverSlot) + R"(": {"missionID": ")" + id + R"(", "required": 1)" + moreFields + "}";
  }
  enum class NewMissions { None, AreDue };
  // missions: MissionJson of each filled slot, separated by commas
  static std::string BoardJson(
      const std::string& missions, NewMissions newMissions = NewMissions::None, const std::string& moreFields = "") {
    return R"({"missionsMeta": {"missionsTimers": {"missionsRefresh": {"value": )" +
        std::to_string(newMissions == NewMissions::AreDue) + R"(, "next": 0}}, "missions": {)" + missions + "}" + moreFields + "}}";
  }
  // Has the game fetch its missions, and the server send this board.
  void Receive(const std::string& board) {
    Answer("missionsGet", board.c_str());
    Update({.forceRefresh = true});
    Answer("missionsGet", "{}");
    server.Calls();
  }
};
