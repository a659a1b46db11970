#include "game/vehicle/assembly/VehicleReflection.h"
#include "engine/core/Register.h"
#include "game/race/effects/FxLightFlare.h"
#include "game/vehicle/assembly/Vehicle.h"
#include "game/vehicle/assembly/VehicleVisuals.h"

using engine::MeshRenderer, engine::Ref, engine::SceneObject;

namespace KovraEngine::Vehicles {

REGISTER(VehicleReflection);

Ref<VehicleReflection> VehicleReflection::Create(Vehicle& vehicle) {
  constexpr float floorOffset = .014f;  // m; prevents flickering at the tyres
  const Ref<SceneObject> object = SceneObject::Create(vehicle.object->name + "_Reflection", vehicle.object);
  object->Transform()->SetLocalPosition({0, -floorOffset, 0});
  object->Transform()->SetLocalScale({1, -1, 1});  // mirrors its children at the floor
  const Ref<VehicleReflection> reflection = object->Add<VehicleReflection>();
  reflection->source = &vehicle;
  vehicle.Visuals()->VisualChangesApplied.Add<&VehicleReflection::OnVisualChangesApplied>(reflection.Get());
  reflection->RebuildPieces();
  return reflection;
}

void VehicleReflection::RebuildPieces() {
  for (const Piece& piece : pieces)
    if (piece.image) piece.image->object->Destroy();
  pieces.clear();

  const Ref<engine::Transform> root = source->Visuals()->ColliderTransform();  // contains the body and the wheels
  if (!root) return;
  for (Ref<MeshRenderer> original : root->object->All<MeshRenderer>(engine::Scope::Descendants, engine::Inactive::Include)) {
    if (!original->mesh || original->mesh->triangles.empty()) continue;
    const Ref<MeshRenderer> image = SceneObject::Create(original->object->name, object)->Add<MeshRenderer>();
    image->castsShadow = false;
    image->receivesShadow = false;
    const bool isLamp = bool(original->object->Get<FXLightFlareLight>(engine::Scope::Ancestors, engine::Inactive::Include));
    pieces.push_back({original, image, isLamp});
  }
  SyncPieces();
}

// Gives the mirrored piece the same pose relative to the reflection as the original piece has relative to the car.
static void CopyPose(engine::Transform& image, const engine::Transform& original, const engine::Transform& car) {
  image.SetLocalPosition(car.InverseTransformPoint(original.Position()));
  image.SetLocalRotation(engine::Inverse(car.Rotation()) * original.Rotation());
  image.SetLocalScale(original.LossyScale() / car.LossyScale());
}

// Parts can move, be hidden, damaged or painted at any time, so everything is copied in each frame.
void VehicleReflection::SyncPieces() {
  for (const auto& [original, image, isLamp] : pieces) {
    const bool isVisible = original && original->IsEnabled() && original->object->IsActive();
    image->SetEnabled(isVisible);
    if (!isVisible) continue;
    CopyPose(*image->object->Transform(), *original->object->Transform(), *source->object->Transform());
    image->object->layer = original->object->layer;
    image->mesh = original->mesh;
    image->materials = original->materials;
    image->SetPropertyBlock(isLamp ? DimmedLamp(*original) : original->GetPropertyBlock());
  }
}

engine::PropertyBlock VehicleReflection::DimmedLamp(const MeshRenderer& lamp) const {
  static const engine::PropertyId color = "_Color";
  const engine::Vector4 dimming(lampIntensity, lampIntensity, lampIntensity, 1);  // keeps the opacity
  engine::PropertyBlock properties = lamp.GetPropertyBlock();
  properties.SetVector(color, properties.GetVector(color) * dimming);
  return properties;
}

}  // namespace KovraEngine::Vehicles
