#pragma once
#include "core/pooling/PooledObject.h"
#include "engine/core/Transform.h"

namespace KovraEngine {

// The road behind the start. Players who roll back onto it respawn just past the start.
class TrackPreroll : public PooledObject {
 public:
  engine::Ref<engine::Transform> snapAnchor;  // end of this road, which the track manager joins to the first piece's entrance
  void Declare(engine::Declaration& d) override;
  void AtCreation() override;
  void EachFrame() override;
};

}  // namespace KovraEngine
