#pragma once
#include <algorithm>
#include <string>
#include <vector>
#include "game/profile/Storage.h"
#include "game/profile/UserData.h"
#include "game/profile/UserTutorialData.h"
#include "game/race/traffic/CivilianCar.h"
#include "game/race/traffic/CivilianTrafficManager.h"
#include "game/race/traffic/TrafficNode.h"
#include "tests/race/RaceBench.h"

// A straight road with two lanes of 3 m in each direction, and the player's car.
struct Street : RaceBench {
  using Nodes = std::vector<engine::Ref<KovraEngine::TrafficNode>>;

  // Lengths in m. The road leads towards +z, and +x is on its right.
  static constexpr float nodeDistance = 40;
  static constexpr float laneWidth = 3;
  static constexpr float laneOffset = laneWidth / 2;  // from the middle of a side to the middle of either lane
  static constexpr float sideX = 5;                   // middle of the player's side; the other side is at -sideX

  // The nodes of each side, in driving direction.
  Nodes ownSide;
  Nodes oncomingSide;

  explicit Street(const std::string& car = "skylineR34", Stats stats = middling) {
    AddRoad(/*length=*/6000);
    ownSide = AddNodes(sideX, /*yaw=*/0);
    Link(ownSide);

    oncomingSide = AddNodes(-sideX, /*yaw=*/180);
    std::ranges::reverse(oncomingSide);
    for (const auto& node : oncomingSide) node->IsOncoming = true;
    Link(oncomingSide);

    // Otherwise a hint would stop time, since this player never boosts.
    Storage::User().TutorialData().SetTutorialComplete(Tutorial::Hint_Boost);
    AddPlayer(car, stats);
  }

  // lane: 0 is the leftmost in driving direction.
  engine::Ref<KovraEngine::CivilianCar> AddCivilian(
      const KovraEngine::TrafficNode& node, int lane, const std::string& type = "Hatch") {
    const auto car = engine::Resources::Load<KovraEngine::CivilianCar>("Vehicle/Civilian/" + type)
                         ->object->Copy(level->object)
                         ->Get<KovraEngine::CivilianCar>();
    PlaceCivilian(*car, node, lane);
    return car;
  }

  // Prepares the car for its next use, as the traffic manager does.
  static void PlaceCivilian(KovraEngine::CivilianCar& car, const KovraEngine::TrafficNode& node, int lane) {
    car.ResetState();
    car.Initialize(CivilianTrafficManager::GetNextId(), node, lane, node.GetLanePosition(lane));
  }

  // Moves the player's car to this place in m, and lets it drive along the road at this speed in m/s.
  void PlacePlayer(float x, float z, float speed) {
    player->RespawnAt({x, 0, z}, engine::LookRotation(engine::Vector3Forward));
    SetSpeed(speed);
  }

  // Returns the node that is nearest to this distance from the start. side: ownSide or oncomingSide
  static KovraEngine::TrafficNode& NodeAt(const Nodes& side, float z) {
    return **std::ranges::min_element(side, {}, [&](const auto& node) { return std::abs(engine::PositionOf(*node).z - z); });
  }

  CivilianTrafficManager& Traffic() const {
    return *race->object->Get<CivilianTrafficManager>(engine::Scope::Descendants, engine::Inactive::Include);
  }

 private:
  // Adds nodes from the start of the road on. yaw: their driving direction in degrees; 0 is the direction of the race
  Nodes AddNodes(float x, float yaw) {
    constexpr float length = 5600;  // m; the lanes end before the road, so that cars can stop on it
    Nodes nodes;
    for (float z = 0; z <= length; z += nodeDistance) {
      const auto node = engine::SceneObject::Create("node", level->object)->Add<KovraEngine::TrafficNode>();
      node->object->Transform()->SetPositionAndRotation({x, 0, z}, engine::AngleAxis(yaw, engine::Vector3Up));
      node->width = laneWidth;
      nodes.push_back(node);
    }
    return nodes;
  }

  static void Link(const Nodes& nodes) {
    for (size_t i = 1; i < nodes.size(); ++i) {
      nodes[i]->prevNode = nodes[i - 1];
      nodes[i - 1]->nextNode = nodes[i];
    }
  }
};
