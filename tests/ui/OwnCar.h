#pragma once
#include <string>
#include "engine/core/Value.h"
#include "game/profile/UserData.h"
#include "game/profile/UserGarageData.h"

// Puts a car into the player's garage without asking the server. json: in the server's format, at least {"name": "civic"}
inline void OwnCar(const std::string& json, const std::string& id = "own car") {
  Storage::User().GarageData().ParseCar(id, engine::ReadJson(json));
}
