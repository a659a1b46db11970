#pragma once
#include <string>
#include <vector>
#include "engine/core/EnumNames.h"
#include "engine/core/Transform.h"

namespace KovraEngine::Timeline {

// Makes its object follow a car of the running race. Timelines refer to this object, since the cars don't exist yet when a timeline
// is made.
class TimelineObjectBind : public engine::Component {
 public:
  ENUM_IN_CLASS(Binding, None, PlayerCar, RivalCar, Custom, Tag)  // the last two aren't used by the game yet
  enum Mask { Position = 1, Rotation = 2, Scale = 4 };

  // ---- set in the scene
  Binding bind = Binding::None;    // the target to follow
  int rivalIndex = 0;              // for RivalCar; clamped to the last rival
  int mask = Position | Rotation;  // what the object takes over from the target; a combination of Mask values

  engine::Ref<engine::Transform> GetBindTarget() const;  // searches for the target; null if not found

  void Declare(engine::Declaration& d) override;
  void AtEnable() override;
  void AtDisable() override { target = nullptr; }
  void EachFrame() override;
  void AfterFrame() override;
  void EachStep() override;

  // ---- not used by the game yet
  ENUM_IN_CLASS(UpdateMethod, EachFrame, AfterFrame, EachStep)
  UpdateMethod update = UpdateMethod::EachFrame;
  engine::Ref<engine::Transform> customTarget;                   // object to follow with Binding::Custom
  std::string customTag;                                         // with Binding::Tag, the first object with this tag is followed
  std::string childPath;                                         // follows this child of the found object
  std::vector<engine::Ref<engine::SceneObject>> disableObjects;  // stand-ins to hide
  bool TryGetTarget(engine::Ref<engine::Transform>& found);      // returns the target that is followed; false if there is none yet
  void UnBind();
  void ReBind();

 private:
  void FindTarget();
  void Follow();
  engine::Ref<engine::Transform> target;  // null until it is found
};

}  // namespace KovraEngine::Timeline
