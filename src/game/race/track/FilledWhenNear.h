#pragma once
#include <string>
#include <vector>
#include "engine/core/Maths.h"
#include "engine/core/Scene.h"

// Creates objects along the road when the player approaches, and deactivates them once the player has passed, so that only the part
// of a long road around the player has a cost. Objects that the player has pushed along stay until they are passed, too.
class FilledWhenNear : public engine::Component {
 public:
  struct Thing {
    std::string path;             // path of the template from which the thing is created
    engine::Vector3 position{0};  // m; position and yaw are relative to this object
    float yaw = 0;                // degrees to the right
    void Declare(engine::Declaration& d);
  };
  std::vector<Thing> things;  // in the order of the road; all are created when the player is near the first one
  void Declare(engine::Declaration& d) override;
  void EachFrame() override;

 private:
  void CreateObjects();
  void DeactivateUpTo(float z);
  void MoveToPieceOf(engine::SceneObject& part);
  bool isFilled = false;  // the objects have been created
};
