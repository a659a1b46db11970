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
// notified. No component implements this yet.
class IVehicleRebuiltHandler {
 public:
  virtual void OnVehicleRebuilt(Vehicle& vehicle) = 0;

 protected:
  ~IVehicleRebuiltHandler() = default;
};

enum class WheelPose { Left = -24, Right = 24 };  // angles in degrees of front wheels that are turned for pictures

// Marks the windows of a body model.
class VehicleWindow : public engine::Component {};

// Holds the part in each slot of a car, and rebuilds the visuals after changes. Setting a part only makes its slot "dirty".
// Applying then builds new models for all dirty slots. These "pending" models stay hidden until all are complete. Then they replace
// the "active" models together. This can happen at once or over several frames.
//
// Below the car's object, "collider" contains the wheels and "body", which contains all other parts.
//   VehicleVisuals.cpp          slots, and applying changes
//   VehicleVisualsModels.cpp    models of parts
//   VehicleVisualsWheels.cpp    wheels
class VehicleVisuals : public engine::Component {
 public:
  using Type = DPart::ePartType;
  static constexpr std::array<const char*, 4> WheelNames{"wheel_FL", "wheel_FR", "wheel_RL", "wheel_RR"};

  bool hasBrakes = true;  // set by the template: false if the wheels have no visible brakes

  // ---- slots
  VehicleVisuals& SetPart(Row<DPart> part) { return part ? SetPart(part->partType, part) : *this; }
  VehicleVisuals& SetPart(Type partType, Row<DPart> part);
  VehicleVisuals& SetFromDescriptor(const VehicleDescriptor& descriptor);
  Row<DPart> GetPart(Type type) const { return slots.at(size_t(type)).part; }
  template <class T> Row<T> GetPart(Type type) const { return dynamic_cast<T*>(GetPart(type).Get()); }
  Row<DCar> Body() const { return GetPart<DCar>(Type::Car); }
  bool IsPartEquipped(Row<DPart> part) const { return part && GetPart(part->partType) == part; }
  void MarkAllPartsDirty();
  bool HasDirtyParts() const { return hasDirtyParts; }
  bool IsPartDirty(Type type) const { return slots.at(size_t(type)).isDirty; }
  engine::Event<Type, Row<DPart>, Row<DPart>> PartChanged;  // slot, new part, old part

  // ---- applying
  void ApplyVisuals();
  engine::Ref<engine::RunningRoutine> ApplyVisualsAsync();  // null if no slot is dirty
  void CancelApplyVisualsJob();
  bool IsApplyingVisuals() const { return bool(job); }
  void Optimize();  // merges the body's meshes; the next ApplyVisuals builds all parts again
  engine::Event<VehicleVisuals&, PartTypeMask> VisualChangesApplied;  // arguments: this object; the slots that may have changed

  // ---- built objects
  engine::Ref<engine::Transform> GetPartTransform(Type type) const { return slots.at(size_t(type)).active; }
  engine::Ref<engine::Transform> BodyTransform() const { return body; }
  engine::Ref<engine::Transform> ColliderTransform() const { return collider; }
  engine::Ref<engine::Transform> WindowTransform() const { return window; }  // one of the windows; may be null
  const std::vector<CosmeticWheelBind>& CosmeticWheels() const { return cosmeticWheels; }

  // ---- appearance
  VehicleVisuals& SetFrontWheelsAngle(float degrees);
  float FrontWheelsAngle() const { return frontWheelAngle; }
  VehicleVisuals& SetStyledFrontWheelsAngle(WheelPose pose) { return SetFrontWheelsAngle(float(pose)); }
  VehicleVisuals& ResetWheelRotations() { return SetFrontWheelsAngle(0); }
  VehicleVisuals& SetLockedVisuals();  // shows the car in one dark material, with its lights off

  // ---- resources
  static std::string ModelPath(Row<DPart> part, Row<DCar> body);                           // empty if it has no model
  std::string GetPartAssetPath(Row<DPart> part) const { return ModelPath(part, Body()); }  // path for the current body

  // ---- called by the engine
  void Declare(engine::Declaration& d) override;
  void AtLoaded() override;
  void AtDestruction() override;

  // ---- not called by the game yet
  VehicleVisuals& SetFromVisuals(engine::Ref<VehicleVisuals> visuals);
  VehicleVisuals& RemoveParts(PartTypeMask partTypes);  // removes their models immediately
  VehicleVisuals& RemoveAllParts(bool includeBody = true);
  std::vector<engine::Ref<engine::Transform>> PartTransforms() const;  // models of all parts in use
  // Uses a model from elsewhere until the slot is rebuilt.
  void SetPartTransform(Type type, engine::Ref<engine::Transform> model);

 private:
  using Model = engine::Ref<engine::SceneObject>;  // a template, of which cars get copies
  struct WheelModels;

  // ---- VehicleVisuals.cpp
  struct Slot {
    Row<DPart> part;
    engine::Ref<engine::Transform> active;   // visible model
    engine::Ref<engine::Transform> pending;  // model that will replace it
    bool isDirty = true;
    void Declare(engine::Declaration& d);
  };
  struct Addon {  // remembers where an attachment was while models are replaced, see IVehicleTemplateAddon in VehicleAddon.h
    engine::Ref<engine::SceneObject> object;
    std::string parentPath;
    engine::Vector3 position;
    engine::Quaternion rotation;
    engine::Vector3 scale;
  };
  Slot& SlotOf(Type type) { return slots.at(size_t(type)); }
  static void DestroyModel(engine::Ref<engine::Transform>& model);
  bool BeginApply();
  bool NeedsModel(Type type) const;
  engine::Routine ApplyVisualsJob();
  void FinishApply(const WheelModels& wheelModels);
  void ReplaceModels(const WheelModels& wheelModels);
  void StoreAddons();
  void RestoreAddons();
  void NotifyRebuiltHandlers();

  std::vector<Slot> slots = std::vector<Slot>(size_t(Type::MAX));
  bool hasDirtyParts = false;
  bool isOptimized = false;
  engine::Ref<engine::RunningRoutine> job;
  std::vector<Addon> addons;

  // ---- VehicleVisualsModels.cpp
  void AddPendingModel(Type type, Model model);
  static engine::Ref<engine::Transform> AttachTo(engine::SceneObject& object, engine::Ref<engine::SceneObject> parent);
  void SetupTransforms();
  void PlaceWheels(const Vehicle& vehicle);
  void SetupWing();
  void SetupDoors();
  void SetupHood();

  engine::Ref<engine::Transform> body;
  engine::Ref<engine::Transform> collider;
  engine::Ref<engine::Transform> window;

  // ---- VehicleVisualsWheels.cpp
  struct WheelPaths {  // paths of the wheel's models; empty: no model
    std::string rim;
    std::string tyre;
    std::string brake;
    std::string caliper;
  };
  struct WheelModels {
    Model rim;
    Model tyre;
    Model brake;
    Model caliper;
    bool hidesRim = false;   // built, but invisible: see CosmeticWheel::AssetOverride
    bool hidesTyre = false;  // the tyre is built, but invisible, too
  };
  struct WheelPlace {
    bool isLeft;
    bool hasFrontBrakes;
  };
  WheelPaths WheelModelPaths() const;
  bool ShouldShowBrakes() const;
  void DestroyWheels();
  void BuildWheels(const WheelModels& models);
  void BuildCosmeticWheels(const WheelModels& models);
  engine::Ref<engine::Transform> BuildWheel(const std::string& name, WheelPlace place, const WheelModels& models);
  void AddBrake(engine::Ref<engine::SceneObject> wheel, WheelPlace place, const WheelModels& models);
  static Model AddWheelModel(Model model, engine::Ref<engine::SceneObject> parent, engine::Vector3 angles);
  void SetupWheel(engine::Ref<engine::Transform> wheel, engine::Vector3 positionInCar, float radius);

  std::vector<engine::Ref<engine::Transform>> wheels;
  std::vector<CosmeticWheelBind> cosmeticWheels;
  float frontWheelAngle = 0;  // degrees
};

}  // namespace KovraEngine::Vehicles
