#pragma once
#include <string>
#include "engine/storage/Resources.h"
#include "tests/World.h"
#include "tests/race/RaceBench.h"

// A straight road, and the player's car, which Go() drives at a constant speed.
struct SteadyDrive : RaceBench {
  SteadyDrive() {
    AddRoad(3000);
    AddPlayer("civic");
  }
  // Adds a copy of a resource, such as "Track/Things/barrel".
  engine::Ref<engine::SceneObject> Add(const std::string& resource, engine::Vector3 position) {
    const engine::Ref<engine::SceneObject> copy = engine::Resources::Load<engine::SceneObject>(resource)->Copy(level->object);
    copy->Transform()->SetPosition(position);
    return copy;
  }
  // Keeps the car at this speed, in m/s.
  void Go(float seconds, float speed = 40) {
    for (float time = 0; time < seconds; time += float(world::frameTime)) {
      Handling().SetVelocity({0, Handling().velocity().y, speed});
      world::Frames();
    }
  }
};
