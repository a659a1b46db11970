#pragma once
#include <array>
#include "engine/core/Maths.h"

namespace engine {
class Declaration;
}

namespace KovraEngine::Vehicles {

// Dimensions of a car, in metres unless noted otherwise. In the car's space, x points to the right and z forwards. The ground is at
// y = 0, and the origin is the pivot for steering.
struct VehicleData {
  // ---- outline
  // Corners on the ground. Unlike wheels, they are listed in a circle: front left, front right, rear right, rear left.
  std::array<engine::Vector3, 4> collisionCorners{};
  engine::Vector3 collisionRoof{0};  // middle of the roof, above which markers and signs are placed
  float Length() const { return collisionCorners[0].z - collisionCorners[3].z; }
  float Width() const { return collisionCorners[1].x - collisionCorners[0].x; }
  float MiddleZ() const { return (collisionCorners[0].z + collisionCorners[3].z) / 2; }

  // ---- wheels
  float wheelDistanceZ = 2;           // wheelbase
  float wheelDistanceX = 1;           // track width at the front
  float wheelDistanceRearOffset = 0;  // how much further a rear wheel is from the car's middle than a front wheel
  float turnCenterZ = .25f;           // distance of the front axle from the origin, as a share of the wheelbase
  float wheelRadius = .5f;            // of the front wheels
  float rearWheelScale = 1;           // size of the rear wheels, relative to the front wheels
  float RearWheelRadius() const { return wheelRadius * rearWheelScale; }
  std::array<engine::Vector3, 4> WheelPositions() const;  // middles of the wheels: front left, front right, rear left, rear right

  // ---- body
  float bodyOffsetYGarage = 0;  // how much lower the body is than the front axle, in the garage
  float bodyOffsetYGame = 0;    // the same in races

  // ---- wings that fit any car
  std::array<engine::Vector3, 2> wingLegPositions{};  // where they are attached: left, right
  float wingAngle = 0;                                // degrees
  float wingHeight = 1;                               // scale factor; these wings are made for boots and are lower on roofs

  void Declare(engine::Declaration& d);
};

}  // namespace KovraEngine::Vehicles
