#pragma once
#include "engine/core/Mesh.h"
#include "engine/core/Static.h"
#include "engine/core/Transform.h"

// The coarse shape of what stands beside and over a piece of road. Cars and rays pass through it: it only tells a shot what hides
// the car that it shows.
class SceneryOutline : public engine::Component {
 public:
  engine::Ref<engine::Mesh> mesh;
  static bool Hides(engine::Vector3 from, engine::Vector3 to);  // one place from the other, on any piece
  // Whether a car is seen from there, past scenery and whatever is solid on these layers.
  static bool IsInSight(engine::Vector3 from, engine::Vector3 car, int solid);

  void Declare(engine::Declaration& d) override;
  void AtEnable() override;
  void AtDisable() override;

 private:
  bool StandsBetween(engine::Vector3 from, engine::Vector3 to) const;
};
