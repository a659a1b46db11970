#pragma once
#include "core/pooling/PooledManager.h"
#include "engine/core/Transform.h"

namespace KovraEngine {

// Road behind the start. Whoever rolls back onto it is put just past the start again.
class TrackPreroll : public PooledObject {
 public:
  engine::Ref<engine::Transform> snapAnchor;  // comes to the first piece's entrance
  void Declare(engine::Declaration& d) override;
  void AtCreation() override;
  void EachFrame() override;
};

}  // namespace KovraEngine
