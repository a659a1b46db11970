#pragma once
#include <array>
#include <string>
#include <vector>
#include "engine/core/Event.h"
#include "engine/core/Routine.h"
#include "engine/core/Transform.h"
#include "game/data/cars/DCar.h"
#include "game/vehicle/assembly/CosmeticWheel.h"
#include "game/vehicle/assembly/PartTypeMask.h"

namespace KovraEngine::Vehicles {

class Vehicle;
class VehicleDescriptor;

// For components on a car or above it: called after the car's visuals were rebuilt. Only the nearest object with handlers is
// notified.
class IVehicleRebuiltHandler {
 public:
  virtual void OnVehicleRebuilt(Vehicle& vehicle) = 0;

 protected:
  ~IVehicleRebuiltHandler() = default;
};

enum class WheelPose { Left, Right };  // front wheels that are turned for pictures

// Marks the windows of a body model.
class VehicleWindow : public engine::Component {};

// Holds the part in each slot of a car, and rebuilds the visuals after changes. Setting a part only makes its slot "dirty".
// Applying then builds the models of all dirty slots, which stay hidden ("pending") until all are complete, and replace the
// "active" ones together. This can happen at once or over several frames.
//
// Below the car's object, "collider" contains the wheels and "body", which contains all other parts.
//   VehicleVisuals.cpp          slots, and applying changes
//   VehicleVisualsModels.cpp    models of parts
//   VehicleVisualsWheels.cpp    wheels
class VehicleVisuals : public engine::Component {
 public:
  using Type = DPart::ePartType;
  static constexpr std::array<const char*, 4> WheelNames{"wheel_FL", "wheel_FR", "wheel_RL", "wheel_RR"};

  bool hasBrakes = true;                                              // false if its wheels have no visible brakes
  engine::Event<Type, Row<DPart>, Row<DPart>> PartChanged;            // slot, new part, old part
  engine::Event<VehicleVisuals&, PartTypeMask> VisualChangesApplied;  // arguments: this object; the slots that may have changed

  // ---- slots
  VehicleVisuals& SetPart(Row<DPart> part) { return part ? SetPart(part->partType, part) : *this; }
  VehicleVisuals& SetPart(Type partType, Row<DPart> part);
  VehicleVisuals& SetFromDescriptor(const VehicleDescriptor& descriptor);
  VehicleVisuals& RemoveParts(PartTypeMask partTypes);  // removes their models immediately
  Row<DPart> GetPart(Type type) const { return slots.at(size_t(type)).part; }
  template <class T> Row<T> GetPart(Type type) const { return dynamic_cast<T*>(GetPart(type).Get()); }
  Row<DCar> Body() const { return GetPart<DCar>(Type::Car); }
  bool IsPartEquipped(Row<DPart> part) const { return part && GetPart(part->partType) == part; }
  engine::Ref<engine::Transform> GetPartTransform(Type type) const { return slots.at(size_t(type)).active; }
  std::vector<engine::Ref<engine::Transform>> PartTransforms() const;  // models of all parts in use
  // Uses a model from elsewhere until the slot is rebuilt.
  void SetPartTransform(Type type, engine::Ref<engine::Transform> model);
  void MarkAllPartsDirty();
  bool HasDirtyParts() const { return hasDirtyParts; }
  bool IsPartDirty(Type type) const { return slots.at(size_t(type)).isDirty; }

  // ---- applying
  void ApplyVisuals();
  engine::Ref<engine::RunningRoutine> ApplyVisualsAsync();  // null if no slot is dirty
  void CancelApplyVisualsJob();
  bool IsApplyingVisuals() const { return bool(job); }
  void Optimize();  // merges the body's meshes; the next ApplyVisuals builds all parts again

  // ---- built objects
  engine::Ref<engine::Transform> BodyTransform() const { return body; }
  engine::Ref<engine::Transform> ColliderTransform() const { return collider; }
  engine::Ref<engine::Transform> WindowTransform() const { return window; }  // one of the windows; may be null
  const std::vector<CosmeticWheelBind>& CosmeticWheels() const { return cosmeticWheels; }

  // ---- appearance
  float FrontWheelsAngle() const { return frontWheelAngle; }  // degrees
  VehicleVisuals& SetFrontWheelsAngle(float angle);
  VehicleVisuals& SetStyledFrontWheelsAngle(WheelPose pose) { return SetFrontWheelsAngle(pose == WheelPose::Left ? -24 : 24); }
  VehicleVisuals& ResetWheelRotations() { return SetFrontWheelsAngle(0); }
  VehicleVisuals& SetLockedVisuals();  // shows the car in one dark material, with its lights off

  static std::string ModelPath(Row<DPart> part, Row<DCar> body);                           // empty if it has no model
  std::string GetPartAssetPath(Row<DPart> part) const { return ModelPath(part, Body()); }  // path for the current body

  void Declare(engine::Declaration& d) override;
  void AtLoaded() override;
  void AtDestruction() override;

  // ---- not called by the game yet
  VehicleVisuals& RemoveAllParts(bool includeBody = true);
  VehicleVisuals& SetFromVisuals(engine::Ref<VehicleVisuals> visuals);

 private:
  using Model = engine::Ref<engine::SceneObject>;
  struct Slot {
    Row<DPart> part;
    engine::Ref<engine::Transform> active;   // visible model
    engine::Ref<engine::Transform> pending;  // model that will replace it
    bool isDirty = true;
    void Declare(engine::Declaration& d);
  };
  struct Addon {  // remembers where an attachment was while models are replaced, see IVehicleTemplateAddon in VehicleAddon.h
    engine::Ref<engine::Component> component;
    std::string path;
    engine::Vector3 position;
    engine::Vector3 scale;
    engine::Quaternion rotation;
  };
  struct WheelPaths {  // paths of the wheel's models; empty: no model
    std::string rim;
    std::string tyre;
    std::string brake;
    std::string caliper;
  };
  struct WheelPlace {
    bool isLeft;
    bool hasFrontBrakes;
  };
  struct WheelModels {
    Model rim;
    Model tyre;
    Model brake;
    Model caliper;
    bool hidesRim = false;   // built, but invisible: see CosmeticWheel::AssetOverride
    bool hidesTyre = false;  // the tyre is built, but invisible, too
  };

  // VehicleVisuals.cpp
  Slot& SlotOf(Type type) { return slots.at(size_t(type)); }
  bool BeginApply();
  engine::Routine ApplyVisualsJob();
  void FinishApply(const WheelModels& wheelModels);
  static void DestroyModel(engine::Ref<engine::Transform>& model);
  void StoreAddons();
  void RestoreAddons();
  void NotifyRebuiltHandlers();

  // VehicleVisualsModels.cpp
  static constexpr std::array<Type, 5> BodyAttachments{Type::Front, Type::Hood, Type::Side, Type::Rear, Type::Wing};
  bool NeedsModel(Type type) const { return slots[size_t(type)].isDirty && !GetPartAssetPath(slots[size_t(type)].part).empty(); }
  void AddPendingModel(Type type, Model model);
  static engine::Ref<engine::Transform> AttachTo(engine::SceneObject& object, engine::Ref<engine::SceneObject> parent);
  void SetupTransforms();
  void SetupWing();
  void SetupDoors();

  // VehicleVisualsWheels.cpp
  WheelPaths WheelModelPaths() const;
  bool ShouldShowBrakes() const;
  void DestroyWheels();
  void BuildWheels(const WheelModels& models);
  void BuildCosmeticWheels(const WheelModels& models);
  engine::Ref<engine::Transform> BuildWheel(const std::string& name, WheelPlace place, const WheelModels& models);
  void AddBrake(engine::Ref<engine::SceneObject> wheel, WheelPlace place, const WheelModels& models);
  static Model AddWheelModel(Model model, engine::Ref<engine::SceneObject> parent, engine::Vector3 angles);
  void SetupWheel(engine::Ref<engine::Transform> wheel, engine::Vector3 positionInCar, float radius);

  std::vector<Slot> slots = std::vector<Slot>(size_t(Type::MAX));
  bool hasDirtyParts = false;
  bool isOptimized = false;
  engine::Ref<engine::RunningRoutine> job;
  engine::Ref<engine::Transform> body;
  engine::Ref<engine::Transform> collider;
  engine::Ref<engine::Transform> window;
  std::vector<engine::Ref<engine::Transform>> wheels;
  std::vector<CosmeticWheelBind> cosmeticWheels;
  std::vector<Addon> addons;
  float frontWheelAngle = 0;
};

}  // namespace KovraEngine::Vehicles
