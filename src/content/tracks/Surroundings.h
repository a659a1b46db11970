#pragma once
#include "content/tracks/Scheme.h"
#include "engine/core/Scene.h"

namespace content {

// Far hills and towers round the camera, and the light and air of the place where it is; both change inside the tunnels that
// lead from one place to another.
class Surroundings : public engine::Component {
 public:
  void AfterFrame() override;
  void AtDisable() override;

 private:
  void ShowSkyline(Area area);
  Area shown = Area::Count;
  engine::Ref<engine::SceneObject> skyline;
};

}  // namespace content
