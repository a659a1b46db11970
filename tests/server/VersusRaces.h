#pragma once
#include <string>
#include "tests/server/ServerTest.h"

// Test fixture: a player with a car for versus races.
struct VersusRaces : PlayerTest {
  struct Result {
    int position = 1;    // below 1 if the player didn't finish
    int finishTime = 0;  // ms; 0 if it is unknown: then the server requests no recording
  };
  // The server's answers to the calls of a race.
  struct Answers {
    Value search;  // for opponents
    Value start;
    Value end;
  };

  const std::string car = device.AddCar("civic");

  static Value FindOpponents(Device& player, const std::string& carID, const char* versus = "Versus_4p") {
    return player.Call("raceGetOpponents", Value::Map{{"raceType", "Versus_Race"}, {"versusID", versus}, {"carID", carID}});
  }
  static Value EndRace(Device& player, const Value& raceID, const Result& result) {
    return player.Call("raceEnd",
        Value::Map{{"raceID", raceID}, {"won", result.position == 1 ? 1 : 0}, {"finishPosn", result.position},
            {"finishTime", result.finishTime}, {"gridPosn", 4}});
  }
  // Drives a race against the opponents that the server finds.
  static Answers Race(Device& player, const std::string& carID, const Result& result, const char* versus = "Versus_4p") {
    Answers answers;
    answers.search = FindOpponents(player, carID, versus);
    const Value raceID = answers.search["raceID"];
    answers.start = player.Call(
        "raceStart", Value::Map{{"raceID", raceID}, {"carID", carID}, {"raceLevel", Device::anyLevel}, {"opponents", nullptr}});
    answers.end = EndRace(player, raceID, result);
    return answers;
  }
};
