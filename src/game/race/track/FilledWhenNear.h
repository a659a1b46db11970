#pragma once
#include <string>
#include <vector>
#include "engine/core/Maths.h"
#include "engine/core/Scene.h"

// Creates objects from templates when the player approaches, and deactivates them once the player has passed, so that only the part
// of a long road around the player has a cost. Objects that the player has pushed along, or that are still ahead, stay.
class FilledWhenNear : public engine::Component {
 public:
  struct Thing {
    std::string path;             // path of the template from which the object is created
    engine::Vector3 position{0};  // m, relative to this object, like the rotation
    float yaw = 0;                // degrees
    void Declare(engine::Declaration& d);
  };
  std::vector<Thing> things;  // in the order of the road; they are created when the player is near the first one
  void Declare(engine::Declaration& d) override;
  void EachFrame() override;

 private:
  void CreateObjects();
  void DeactivateBehind(float z);
  void FollowToPieceOf(engine::SceneObject& objectAhead);
  bool isFilled = false;
};
