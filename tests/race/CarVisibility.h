#pragma once
#include <algorithm>
#include <array>
#include "core/Layers.h"
#include "engine/physics/Collider.h"
#include "engine/physics/PhysicsQueries.h"
#include "engine/window/Screen.h"
#include "game/vehicle/assembly/Vehicle.h"
#include "tests/race/Scenery.h"
#include "tests/race/ViewChecks.h"
#include "toolkit/framework/DeviceScreen.h"

// Call this before the race, since its camera uses other fields of view in portrait format.
inline void SetScreenFormat(bool isPortrait) {
  engine::Screen::SetDeviceSize(isPortrait ? 1080 : 1920, isPortrait ? 1920 : 1080);
  Kovra::DeviceScreen::CheckAndDispatchScreenChanges();
}

// True if the point is within the picture, even if something hides it.
inline bool IsInPicture(const engine::Camera& camera, engine::Vector3 point) {
  const engine::Vector3 viewportPosition = camera.WorldToViewport(point);
  return viewportPosition.z > 0 && viewportPosition.x >= 0 && viewportPosition.x <= 1 && viewportPosition.y >= 0 &&
      viewportPosition.y <= 1;
}

// Checks how the race camera shows a car in this frame.
class CarVisibility {
 public:
  enum Fault { None, Missed, Small, Hidden, BehindCar, SeenFromWithin, Count };
  static constexpr const char* names[] = {
      "seen", "out of the picture", "small", "hidden", "behind a car", "seen from within something"};

  static Fault Check(const KovraEngine::DriftCar& car) {
    constexpr float minSize = .03f;  // fraction of the picture's width or height
    const engine::Camera& camera = *GameEngine::Instance()->Camera()->Camera();
    const engine::Bounds bounds = car.vehicle->MeshCollider->WorldBounds();
    if (!IsInPicture(camera, bounds.center)) return Missed;
    const engine::Vector3 edge = bounds.center + camera.object->Transform()->Right() * engine::Magnitude(bounds.extents);
    if (camera.WorldToViewport(edge).x - camera.WorldToViewport(bounds.center).x < minSize / 2) return Small;
    return Behind(*camera.object->Transform(), car, bounds);
  }

  // True if the car is visible near the centre of the picture, where no gauge covers it.
  static bool IsInMiddle(const KovraEngine::DriftCar& car) {
    constexpr float margin = 1 / 6.f;
    const engine::Vector3 viewportPosition =
        GameEngine::Instance()->Camera()->Camera()->WorldToViewport(car.vehicle->MeshCollider->WorldBounds().center);
    return Check(car) == None &&
        std::min({viewportPosition.x, viewportPosition.y, 1 - viewportPosition.x, 1 - viewportPosition.y}) > margin;
  }

 private:
  // Returns what hides nearly the whole car. Checks the car's centre and four points around it.
  static Fault Behind(const engine::Transform& camera, const KovraEngine::DriftCar& car, const engine::Bounds& bounds) {
    const engine::Vector3 eye = camera.Position(), right = camera.Right() * (.6f * std::min(bounds.extents.x, bounds.extents.z)),
                          up = engine::Vector3Up * (.5f * bounds.extents.y);
    std::array<int, Count> counts{};
    for (const engine::Vector3& offset : {engine::Vector3(0), right, -right, up, -up}) {
      const engine::Vector3 point = eye + (bounds.center + offset - eye) * .97f;
      ++counts[FaultAt(eye, point, car)];
    }
    const auto mostFrequent = std::ranges::max_element(counts);
    return *mostFrequent >= 4 ? Fault(mostFrequent - counts.begin()) : None;
  }
  static Fault FaultAt(engine::Vector3 eye, engine::Vector3 point, const KovraEngine::DriftCar& car) {
    const Scenery::Hit hit = Scenery::FirstHit(eye, point);
    if (hit.fraction < 1) return hit.isFront ? Hidden : SeenFromWithin;
    return IsCarBetween(eye, point, car) ? BehindCar : None;
  }
  static bool IsCarBetween(engine::Vector3 start, engine::Vector3 end, const KovraEngine::DriftCar& car) {
    constexpr int cars = LayerMasks::Vehicle | LayerMasks::EngineRivalCar | LayerMasks::EngineCivilian;
    const engine::RaycastHit hit = engine::Physics::Linecast(start, end, cars, engine::Triggers::Ignore);
    return hit && hit.collider->object->Get<KovraEngine::DriftCar>(engine::Scope::Ancestors).Get() != &car;
  }
};
