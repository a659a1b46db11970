#include "game/vehicle/assembly/VehicleReflection.h"
#include "engine/core/Register.h"
#include "game/race/effects/FxLightFlare.h"
#include "game/vehicle/assembly/Vehicle.h"
#include "game/vehicle/assembly/VehicleVisuals.h"

using engine::MeshRenderer, engine::Ref, engine::SceneObject, engine::Vector3;

namespace KovraEngine::Vehicles {

REGISTER(VehicleReflection);

static constexpr float below = .014f;  // offset in m below the floor; prevents flickering at the tyres

Ref<VehicleReflection> VehicleReflection::Create(Vehicle& of) {
  const Ref<SceneObject> object = SceneObject::Create(of.object->name + "_Reflection", of.object);
  object->Transform()->SetLocalPosition({0, -below, 0});
  object->Transform()->SetLocalScale({1, -1, 1});
  const Ref<VehicleReflection> made = object->Add<VehicleReflection>();
  made->source = &of;
  of.Visuals()->VisualChangesApplied.Add<&VehicleReflection::OnVisualChangesApplied>(made.Get());
  made->Collect();
  return made;
}

void VehicleReflection::Collect() {
  for (const Piece& piece : pieces)
    if (piece.image) piece.image->object->Destroy();
  pieces.clear();
  const Ref<engine::Transform> body = source->Visuals()->ColliderTransform();
  if (!body) return;
  for (Ref<MeshRenderer> of : body->object->All<MeshRenderer>(engine::Reach::Below, true)) {
    if (!of->mesh || of->mesh->triangles.empty()) continue;
    const Ref<MeshRenderer> image = SceneObject::Create(of->object->name, object)->Add<MeshRenderer>();
    image->castsShadow = image->receivesShadow = false;
    pieces.push_back({of, image, bool(of->object->Get<FXLightFlareLight>(engine::Reach::Above, true))});
  }
  Follow();
}

void VehicleReflection::Follow() {
  static const engine::PropertyId colour = "_Color";
  const engine::Transform& car = *source->object->Transform();
  const engine::Quaternion unturn = engine::Inverse(car.Rotation());
  const Vector3 scale = car.LossyScale();
  for (const Piece& piece : pieces) {
    const bool isSeen = piece.of && piece.of->IsEnabled() && piece.of->object->IsActive();
    if (piece.image->IsEnabled() != isSeen) piece.image->SetEnabled(isSeen);
    if (!isSeen) continue;
    const engine::Transform& from = *piece.of->object->Transform();
    engine::Transform& to = *piece.image->object->Transform();
    to.SetLocalPosition(car.InverseTransformPoint(from.Position()));
    to.SetLocalRotation(unturn * from.Rotation());
    to.SetLocalScale(from.LossyScale() / scale);
    piece.image->object->layer = piece.of->object->layer;
    piece.image->mesh = piece.of->mesh;
    piece.image->materials = piece.of->materials;
    engine::PropertyBlock look = piece.of->GetPropertyBlock();
    if (piece.isLamp) look.SetVector(colour, look.GetVector(colour) * engine::Vector4(Vector3(lampIntensity), 1));
    piece.image->SetPropertyBlock(look);
  }
}

}  // namespace KovraEngine::Vehicles
