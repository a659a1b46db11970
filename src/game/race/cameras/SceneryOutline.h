#pragma once
#include "engine/core/Mesh.h"
#include "engine/core/Static.h"
#include "engine/core/Transform.h"

// The coarse shape of the scenery beside and above a piece of road. It isn't solid for cars or raycasts, and only serves to find
// camera positions from which the scenery doesn't hide the car.
class SceneryOutline : public engine::Component {
 public:
  engine::Ref<engine::Mesh> mesh;
  static bool Hides(engine::Vector3 from, engine::Vector3 to);  // true if any outline stands between both points
  // Returns true if a camera at `from` sees the car: neither scenery nor a static object on these layers hides it.
  static bool IsInSight(engine::Vector3 from, engine::Vector3 car, int solidLayers);

  void Declare(engine::Declaration& d) override;
  void AtEnable() override;
  void AtDisable() override;

 private:
  bool StandsBetween(engine::Vector3 from, engine::Vector3 to) const;
};
