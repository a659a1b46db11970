#include "vehicle/assembly/VehicleBuilder.h"
#include "core/Layers.h"
#include "data/sheets/cars/car.h"
#include "engine/core/Log.h"
#include "engine/core/Static.h"
#include "engine/render/Renderer.h"
#include "engine/storage/Resources.h"

using engine::Ref, engine::SceneObject, engine::Vector3;

namespace KovraEngine::Vehicles {

// What others touch: a box with its upper edges drawn in, in body space, whose origin lies at the height of the axles.
static Ref<engine::Mesh> Hull() {
  static engine::Static<engine::Owned<engine::Mesh>> hull;
  if (hull) return hull.get();
  hull.reset(new engine::Mesh);
  hull->name = "hull";
  for (float z : {-2.75f, 1.5f}) for (float x : {-.92f, .92f}) {
    hull->vertices.push_back({.position = {x, -.12f, z}});
    hull->vertices.push_back({.position = {x, .35f, z}});
    hull->vertices.push_back({.position = {x * .75f, .85f, z * .6f - .25f}});
  }
  for (uint32_t i = 0; i + 2 < hull->vertices.size(); ++i) hull->triangles.insert(hull->triangles.end(), {i, i + 1, i + 2});
  hull->Changed();
  return hull.get();
}

Ref<Vehicle> VehicleBuilder::Build(const std::string& descriptor, DPurpose::ePurpose) {
  const size_t begin = descriptor.find("Car=");
  const std::string id = begin == descriptor.npos ? descriptor : descriptor.substr(begin + 4, descriptor.find(';', begin) - begin - 4);
  Row<DCar> car = Data_Cars::car().Item(id).Get();
  if (!car) return engine::LogError("no car is called \"" + id + "\""), nullptr;

  Ref<SceneObject> root = SceneObject::Create(id), body = SceneObject::Create("body", root), hull = SceneObject::Create("collider", root);
  Ref<Vehicle> vehicle = root->Add<Vehicle>();
  vehicle->CarData = car;
  vehicle->TransformBody = body->Transform();
  vehicle->TransformCollider = hull->Transform();
  vehicle->WheelsController = root->Add<StandardWheels>();
  Ref<engine::MeshCollider> collider = hull->Add<engine::MeshCollider>();
  collider->SetConvex(true);
  collider->SetMesh(Hull());
  vehicle->MeshCollider = collider;
  Ref<SceneObject> shape = SceneObject::Create("shape", body);
  shape->Transform()->SetLocalPosition({0, -.1f, -.65f});             // modelled about the middle between the axles; springs hold the car up
  shape->Add<engine::MeshRenderer>()->mesh = engine::Resources::Load<engine::Mesh>("Cars/Body/" + id);
  for (int i = 0; i < 4; ++i) {
    Ref<SceneObject> wheel = SceneObject::Create("wheel" + std::to_string(i), root);
    wheel->Transform()->SetLocalPosition({i % 2 ? .815f : -.815f, vehicle->Data.wheelRadius, i < 2 ? .65f : -1.95f});
    Ref<SceneObject> rim = SceneObject::Create("rim", wheel);
    rim->Add<engine::MeshRenderer>()->mesh = engine::Resources::Load<engine::Mesh>("Cars/Wheel/" + id);
    if (i % 2) rim->Transform()->SetLocalEulerAngles({0, 180, 0});
    vehicle->WheelTransforms.push_back(wheel->Transform());
  }
  return vehicle;
}

}  // namespace KovraEngine::Vehicles
