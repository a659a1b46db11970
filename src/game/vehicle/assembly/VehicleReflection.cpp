#include "game/vehicle/assembly/VehicleReflection.h"
#include "engine/core/Register.h"
#include "game/race/effects/FxLightFlare.h"
#include "game/vehicle/assembly/Vehicle.h"
#include "game/vehicle/assembly/VehicleVisuals.h"

using engine::MeshRenderer, engine::Ref, engine::SceneObject, engine::Vector3;

namespace KovraEngine::Vehicles {

REGISTER(VehicleReflection);

static constexpr float floorOffset = .014f;  // m; prevents flickering at the tyres

Ref<VehicleReflection> VehicleReflection::Create(Vehicle& vehicle) {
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
    image->castsShadow = image->receivesShadow = false;
    // Lamps are below an object with this component.
    const auto lamp = original->object->Get<FXLightFlareLight>(engine::Scope::Ancestors, engine::Inactive::Include);
    pieces.push_back({original, image, /*isLamp=*/bool(lamp)});
  }
  SyncPieces();
}

// Parts can move, be hidden, damaged or painted at any time, so everything is copied in each frame.
void VehicleReflection::SyncPieces() {
  static const engine::PropertyId color = "_Color";
  const engine::Transform& car = *source->object->Transform();
  const engine::Quaternion inverseRotation = engine::Inverse(car.Rotation());
  const Vector3 scale = car.LossyScale();
  for (const Piece& piece : pieces) {
    const bool isVisible = piece.original && piece.original->IsEnabled() && piece.original->object->IsActive();
    if (piece.image->IsEnabled() != isVisible) piece.image->SetEnabled(isVisible);
    if (!isVisible) continue;
    const engine::Transform& from = *piece.original->object->Transform();
    engine::Transform& to = *piece.image->object->Transform();
    to.SetLocalPosition(car.InverseTransformPoint(from.Position()));
    to.SetLocalRotation(inverseRotation * from.Rotation());
    to.SetLocalScale(from.LossyScale() / scale);
    piece.image->object->layer = piece.original->object->layer;
    piece.image->mesh = piece.original->mesh;
    piece.image->materials = piece.original->materials;
    engine::PropertyBlock properties = piece.original->GetPropertyBlock();
    if (piece.isLamp) {
      const engine::Vector4 dimming(lampIntensity, lampIntensity, lampIntensity, 1);  // keeps the opacity
      properties.SetVector(color, properties.GetVector(color) * dimming);
    }
    piece.image->SetPropertyBlock(properties);
  }
}

}  // namespace KovraEngine::Vehicles
