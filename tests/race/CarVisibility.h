#pragma once
#include "core/Layers.h"
#include "engine/physics/Collider.h"
#include "engine/physics/PhysicsQueries.h"
#include "engine/window/Screen.h"
#include "game/vehicle/assembly/Vehicle.h"
#include "tests/race/Scenery.h"
#include "tests/race/ViewChecks.h"
#include "toolkit/framework/DeviceScreen.h"

// Call this before the race, since its camera uses other fields of view in portrait format.
inline void SetScreenFormat(bool isUpright) {
  engine::Screen::SetSize(isUpright ? 1080 : 1920, isUpright ? 1920 : 1080);
  Kovra::DeviceScreen::CheckAndDispatchScreenChanges();
}

// True if the place is within the picture, even if something hides it.
inline bool IsInPicture(const engine::Camera& camera, engine::Vector3 place) {
  const engine::Vector3 at = camera.WorldToViewport(place);
  return at.z > 0 && at.x >= 0 && at.x <= 1 && at.y >= 0 && at.y <= 1;
}

// Checks how the race camera shows a car in this frame.
class CarVisibility {
 public:
  enum Fault { None, Missed, Small, Hidden, BehindCar, SeenFromWithin, Count };
  static constexpr const char* names[] = {
      "seen", "out of the picture", "small", "hidden", "behind a car", "seen from within something"};

  static Fault Now(const KovraEngine::DriftCar& car) {
    constexpr float minSize = .03f;  // minimum share of the picture's width or height
    const engine::Camera& camera = *GameEngine::Instance()->Camera()->Camera();
    const engine::Bounds hull = car.vehicle->MeshCollider->WorldBounds();
    if (!IsInPicture(camera, hull.center)) return Missed;
    const engine::Vector3 edge = hull.center + camera.object->Transform()->Right() * engine::Magnitude(hull.extents);
    if (camera.WorldToViewport(edge).x - camera.WorldToViewport(hull.center).x < minSize / 2) return Small;
    return Behind(*camera.object->Transform(), car, hull);
  }

  // True if the car is visible near the centre of the picture, where no gauge covers it.
  static bool IsInMiddle(const KovraEngine::DriftCar& car) {
    constexpr float edge = 1 / 6.f;
    const engine::Vector3 at =
        GameEngine::Instance()->Camera()->Camera()->WorldToViewport(car.vehicle->MeshCollider->WorldBounds().center);
    return Now(car) == None && std::min({at.x, at.y, 1 - at.x, 1 - at.y}) > edge;
  }

 private:
  // Returns what hides nearly the whole car. Checks the car's centre and four points around it.
  static Fault Behind(const engine::Transform& eye, const KovraEngine::DriftCar& car, const engine::Bounds& hull) {
    const engine::Vector3 from = eye.Position(), aside = eye.Right() * (.6f * std::min(hull.extents.x, hull.extents.z)),
                          up = engine::Vector3Up * (.5f * hull.extents.y);
    std::array<int, Count> found{};
    for (const engine::Vector3& off : {engine::Vector3(0), aside, -aside, up, -up}) {
      const engine::Vector3 to = from + (hull.center + off - from) * .97f;
      const Scenery::Hit hit = Scenery::First(from, to);
      ++found[hit.share < 1 ? (hit.isFront ? Hidden : SeenFromWithin) : IsCarBetween(from, to, car) ? BehindCar : None];
    }
    const auto most = std::ranges::max_element(found);
    return *most >= 4 ? Fault(most - found.begin()) : None;
  }
  static bool IsCarBetween(engine::Vector3 from, engine::Vector3 to, const KovraEngine::DriftCar& own) {
    constexpr int cars = LayerMasks::Vehicle | LayerMasks::EngineRivalCar | LayerMasks::EngineCivilian;
    const engine::RaycastHit hit = engine::Physics::Linecast(from, to, cars, engine::Triggers::Ignore);
    return hit && hit.collider->object->Get<KovraEngine::DriftCar>(engine::Reach::Above).Get() != &own;
  }
};
