#pragma once
#include "engine/core/Event.h"
#include "engine/core/Routine.h"
#include "engine/core/Transform.h"
#include "game/data/cars/DCar.h"
#include "game/vehicle/assembly/CosmeticWheel.h"
#include "game/vehicle/assembly/PartTypeMask.h"

namespace KovraEngine::Vehicles {

class Vehicle;
class VehicleDescriptor;

// Above or on a car: hears that its looks were built anew.
class IVehicleRebuiltHandler {
 public:
  virtual void OnVehicleRebuilt(Vehicle& vehicle) = 0;

 protected:
  ~IVehicleRebuiltHandler() = default;
};

// Knows which part a car wears in each slot, and rebuilds the looks after changes: first set parts, then apply, at once or
// over several frames. Below the car's object stand "collider", in it the "body" with the other parts below it, and the wheels.
//   VehicleVisuals.cpp    slots, and applying what has changed
//   VehicleModels.cpp     loading and placing the models
class VehicleVisuals : public engine::Component {
 public:
  using Type = DPart::ePartType;
  static constexpr std::array<const char*, 4> WheelNames{"wheel_FL", "wheel_FR", "wheel_RL", "wheel_RR"};

  bool hasBrakes = true;                                              // its wheels have any that are seen
  engine::Event<Type, Row<DPart>, Row<DPart>> PartChanged;            // slot, new part, old part
  engine::Event<VehicleVisuals&, PartTypeMask> VisualChangesApplied;  // with the slots that were looked at

  // ---- slots
  VehicleVisuals& SetPart(Row<DPart> part) { return part ? SetPart(part->partType, part) : *this; }
  VehicleVisuals& SetPart(Type partType, Row<DPart> part);
  VehicleVisuals& SetFromDescriptor(const VehicleDescriptor& descriptor);
  VehicleVisuals& SetFromVisuals(engine::Ref<VehicleVisuals> visuals);
  VehicleVisuals& RemoveParts(PartTypeMask partTypes);  // their models go at once
  VehicleVisuals& RemoveAllParts(bool includeBody = true) { return RemoveParts(includeBody ? -1 : -2); }
  Row<DPart> GetPart(Type type) const { return slots.at(size_t(type)).part; }
  template <class T> Row<T> GetPart(Type type) const { return dynamic_cast<T*>(GetPart(type).Get()); }
  Row<DCar> Body() const { return GetPart<DCar>(Type::Car); }
  bool IsPartEquipped(Row<DPart> part) const { return part && GetPart(part->partType) == part; }
  engine::Ref<engine::Transform> GetPartTransform(Type type) const { return slots.at(size_t(type)).active; }
  std::vector<engine::Ref<engine::Transform>> PartTransforms() const;  // of all that stand there
  // takes over a model from elsewhere, until its slot is built anew
  void SetPartTransform(Type type, engine::Ref<engine::Transform> model);
  void MarkAllPartsDirty();
  bool HasDirtyParts() const { return hasDirtyParts; }
  bool IsPartDirty(Type type) const { return slots.at(size_t(type)).isDirty; }

  // ---- applying
  void ApplyVisuals();
  engine::Ref<engine::RunningRoutine> ApplyVisualsAsync();  // none: nothing has changed
  void CancelApplyVisualsJob();
  bool IsApplyingVisuals() const { return bool(job); }
  void Optimize();  // once; the next apply builds all anew

  // ---- what stands there
  engine::Ref<engine::Transform> BodyTransform() const { return body; }
  engine::Ref<engine::Transform> ColliderTransform() const { return collider; }
  engine::Ref<engine::Transform> WindowTransform() const { return window; }
  const std::vector<CosmeticWheelBind>& CosmeticWheels() const { return cosmeticWheels; }

  // ---- how it is shown
  float FrontWheelsAngle() const { return frontWheelAngle; }  // degrees
  VehicleVisuals& SetFrontWheelsAngle(float angle);
  VehicleVisuals& SetStyledFrontWheelsAngle(bool left) { return SetFrontWheelsAngle(left ? -24 : 24); }
  VehicleVisuals& ResetWheelRotations() { return SetFrontWheelsAngle(0); }
  VehicleVisuals& SetLockedVisuals();  // as a car that the player can't have yet

  static std::string ModelPath(Row<DPart> part, Row<DCar> body);  // empty: it has no model
  std::string GetPartAssetPath(Row<DPart> part) const { return ModelPath(part, Body()); }

  void Declare(engine::Declaration& d) override;
  void AtLoaded() override;
  void AtDestruction() override;

 private:
  using Object = engine::Ref<engine::SceneObject>;
  struct Slot {
    Row<DPart> part;
    engine::Ref<engine::Transform> active, pending;  // the model that is seen, and the one that will take its place
    bool isDirty = true;
    void Declare(engine::Declaration& d);
  };
  struct Addon {
    engine::Ref<engine::Component> addon;
    std::string path;
    engine::Vector3 position, scale;
    engine::Quaternion rotation;
  };
  struct WheelModels {
    Object rim, tyre, brake, caliper;
  };

  // VehicleVisuals.cpp
  Slot& At(Type type) { return slots.at(size_t(type)); }
  bool BeginApply();
  engine::Routine ApplyVisualsJob();
  void FinishApply(PartTypeMask updated, const WheelModels& wheels);
  void UnloadModel(engine::Ref<engine::Transform>& model);
  void StoreAddons();
  void RestoreAddons();

  // VehicleModels.cpp
  static constexpr std::array<Type, 5> Fitted{Type::Front, Type::Hood, Type::Side, Type::Rear, Type::Wing};
  bool NeedsModel(Type type) const { return slots[size_t(type)].isDirty && !GetPartAssetPath(slots[size_t(type)].part).empty(); }
  void PlaceModel(Type type, Object model, engine::Ref<engine::Transform> parent, const std::string& name);
  std::array<std::string, 4> WheelModelPaths() const;  // rim, tyre, brake, caliper; empty: none
  bool ShouldShowBrakes() const;
  void DestroyWheels();
  void BuildWheels(const WheelModels& models);
  engine::Ref<engine::Transform> BuildWheel(
      const std::string& name, int index, const WheelModels& models, bool hideRim, bool hideTyre);
  void SetupTransforms();
  void SetupWheel(engine::Ref<engine::Transform> wheel, engine::Vector3 localPosition, float radius);
  void SetupWing();
  void SetupDoors();

  std::vector<Slot> slots = std::vector<Slot>(size_t(Type::MAX));
  bool hasDirtyParts = false, isOptimized = false;
  engine::Ref<engine::RunningRoutine> job;
  engine::Ref<engine::Transform> body, collider, window;
  std::vector<engine::Ref<engine::Transform>> wheels;
  std::vector<CosmeticWheelBind> cosmeticWheels;
  std::vector<Addon> addons;
  float frontWheelAngle = 0;
};

}  // namespace KovraEngine::Vehicles
