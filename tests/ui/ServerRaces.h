#pragma once
#include <string>
#include "game/data/sheets/common/ServerCalls.h"
#include "tests/ServerAnswers.h"

// Helpers for tests that give the player cars and won races without driving.

// Adds a new car to the player's garage on the server, and returns its id.
inline std::string AddCar(const std::string& model, int performanceIndex) {
  auto& calls = Data_Common::ServerCalls();
  const engine::Value noParts = engine::Value::Map{{model, engine::Value::List{"none"}}};
  AnswerTo(calls.carAdd(),
      {/*items=*/nullptr, model, /*carDisplay=*/"Car=" + model, /*carParts=*/noParts, performanceIndex, /*preset=*/1});
  return calls.carAdd()->GetItem("carID").ToText();
}

// The result of a race that the player has won in 60 s, as the parameters of the server call raceEnd.
inline engine::Value::List WonRace(const engine::Value& raceID, int stars = 0) {
  return {raceID, /*won=*/1, stars, /*gridPosn=*/1, /*finishTime=*/60, /*finishPosn=*/1, /*numCrashes=*/0};
}
