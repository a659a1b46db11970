#include "game/vehicle/assembly/VehicleThumbnails.h"
#include "core/Layers.h"
#include "engine/render/Camera.h"
#include "engine/render/Light.h"
#include "engine/render/Shapes.h"
#include "engine/storage/Files.h"
#include "engine/storage/Resources.h"
#include "game/data/sheets/common/Quality.h"
#include "game/vehicle/assembly/VehicleBuilder.h"
#include "game/vehicle/assembly/VehicleReflection.h"
#include "game/vehicle/assembly/VehicleVisuals.h"

using namespace engine;

namespace KovraEngine::Vehicles {

// Lights the cars as in the garage, as long as an object of this class exists.
class GarageLight {
 public:
  explicit GarageLight(float floorHeight) : sun(Resources::Load<SceneObject>("GarageEnviros/PhotoLight")->Copy()) {
    ShaderGlobals().SetFloat("_HallFloor", floorHeight);  // the hall that the paint reflects, see sky.frag
    sun->Get<Light>()->cullingMask = LayerMasks::Vehicle;
  }
  ~GarageLight() {
    ShaderGlobals() = previousGlobals;
    sun->Destroy();
  }
  GarageLight(const GarageLight&) = delete;
  GarageLight& operator=(const GarageLight&) = delete;

 private:
  const GlobalValues previousGlobals = ShaderGlobals();
  Ref<SceneObject> sun;
};

// Poses a car for its picture: isolated, lights on, front wheels turned. The destructor restores the previous state.
class Pose {
  Vehicle& car;
  Transform& transform = *car.object->Transform();

  // The previous state. These members are initialised before the constructor changes the car.
  const Ref<SceneObject> parent = car.object->Parent();
  const Vector3 position = transform.LocalPosition();
  const Quaternion rotation = transform.LocalRotation();
  const Vector3 scale = transform.LocalScale();
  const int layer = car.object->layer;
  const bool hadLights = car.LightsEnabled();
  const float lightMultiplier = car.LightsIntensityMultiplier();
  const float wheelAngle = car.Visuals()->FrontWheelsAngle();
  const Ref<SceneObject> shadow = car.object->Child("Shadow");
  const bool hadShadow = shadow && shadow->IsSwitchedOn();
  const bool hadReflection = car.Reflection && car.Reflection->object->IsSwitchedOn();

 public:
  explicit Pose(Vehicle& car) : car(car) {
    constexpr Vector3 farFromScene{-1740, 4710, 1740};  // m
    if (car.Reflection) car.Reflection->object->SetActive(false);
    if (shadow) shadow->SetActive(false);
    car.object->SetParent(nullptr, KeptPose::Local);
    transform.SetLocalPosition(car.CenterOffset() + farFromScene);
    transform.SetLocalRotation(Euler(0, 180, 0));  // as in the garage, where the light comes from behind the camera
    transform.SetLocalScale(Vector3One);
    car.SetLayer(Layers::Vehicle);
    car.SetLightsEnabled(true);
    car.SetLightsIntensityMultiplier(.15f);  // at this distance, full intensity would hide lamps and grille
    car.SetupLightsForThumbnailCapture();
    car.Visuals()->SetStyledFrontWheelsAngle(WheelPose::Right);
  }
  ~Pose() {
    car.Visuals()->SetFrontWheelsAngle(wheelAngle);
    car.SetLightsIntensityMultiplier(lightMultiplier);
    car.SetLightsEnabled(hadLights);
    car.SetLayer(layer);
    car.object->SetParent(parent, KeptPose::Local);
    transform.SetLocalPosition(position);
    transform.SetLocalRotation(rotation);
    transform.SetLocalScale(scale);
    if (shadow) shadow->SetActive(hadShadow);
    if (car.Reflection) car.Reflection->object->SetActive(hadReflection);
  }
  Pose(const Pose&) = delete;
  Pose& operator=(const Pose&) = delete;
};

static Ref<SceneObject> AddShadowPlane(Ref<SceneObject> parent) {
  static Owned<Material> material = Material::Create("Soft Shadow");
  const Ref<MeshRenderer> plane = SceneObject::Create("VehicleShadowThumb", parent)->Add<MeshRenderer>();
  plane->mesh = SquareMesh();
  plane->SetSharedMaterial(material.get());
  plane->castsShadow = false;
  plane->object->layer = Layers::Vehicle;
  return plane->object;
}

static Ref<SceneObject> AddShadow(const Vehicle& car) {
  constexpr float height = .004f;                            // m above the floor
  constexpr float widthFactor = 1.3f, lengthFactor = 1.15f;  // larger than the car, since its edges are soft
  const Ref<SceneObject> plane = AddShadowPlane(car.object);
  Transform& transform = *plane->Transform();
  transform.SetLocalPosition({0, height, car.Data.MiddleZ()});
  transform.SetLocalEulerAngles({90, 0, 0});
  transform.SetLocalScale({car.Data.Width() * widthFactor, car.Data.Length() * lengthFactor, 1});
  return plane;
}

static Owned<Texture> RenderThumbnail(Ref<SceneObject> parent, int size) {
  const Ref<Camera> camera = SceneObject::Create("_VehicleThumbnailCamera", parent)->Add<Camera>();
  camera->SetEnabled(false);
  // Diagonally from the front, just above the headlights. The values were found by trying, so that even the longest cars fit.
  camera->object->Transform()->SetLocalPosition({-2.48f, .91f, 4.49f});
  camera->object->Transform()->SetLocalEulerAngles({1.909f, 148.848f, -.376f});
  camera->fieldOfView = 42.9f;
  camera->SetAspect(1);
  camera->cullingMask = LayerMasks::Vehicle;
  camera->clear = Camera::Clear::Color;
  camera->background = {0, 0, 0, 0};

  const Owned<RenderTexture> picture = RenderTexture::Create(size, size, {.samples = 4});
  camera->target = picture.get();
  camera->Render();
  camera->object->Destroy();
  Owned<Texture> thumb = picture->Read();
  thumb->wrap = TextureWrap::Clamp;
  return thumb;
}

// ---- interface

VehicleBuildOptions VehicleThumbnails::BuildOptions() { return {.Quality = Data_Common::Quality().High()}; }

// Compiles the shaders of thumbnails in advance, by rendering a thumbnail without a car.
void VehicleThumbnails::CompileShaders(int size) {
  const Ref<SceneObject> emptyObject = SceneObject::Create("Nothing");
  const GarageLight light(/*floorHeight=*/0);
  AddShadowPlane(emptyObject);
  RenderThumbnail(emptyObject, size);
  emptyObject->Destroy();
}

Owned<Texture> VehicleThumbnails::CaptureFavouriteThumb(Ref<Vehicle> car, int size) {
  if (!car) throw std::invalid_argument("there is no vehicle to photograph");
  // Completes the car at once, with the parts that are still loading.
  if (car->Visuals()->IsApplyingVisuals()) car->Visuals()->ApplyVisuals();
  const Pose pose(*car);
  const GarageLight light(PositionOf(*car).y);
  const Ref<SceneObject> shadow = AddShadow(*car);
  Owned<Texture> thumb = RenderThumbnail(car->object, size);
  shadow->Destroy();
  return thumb;
}

Owned<Texture> VehicleThumbnails::CaptureFavouriteThumb(const VehicleDescriptor& descriptor, int size) {
  const Ref<Vehicle> car = VehicleBuilder::Build(descriptor, BuildOptions());
  if (!car) return nullptr;
  Owned<Texture> thumb = CaptureFavouriteThumb(car, size);
  car->object->Destroy();
  return thumb;
}

Routine VehicleThumbnails::CaptureFavouriteThumbAsync(VehicleDescriptor descriptor, int size, Owned<Texture>& thumb) {
  VehicleBuilder::Task task;
  do {  // builds the car again if the task was cancelled, since leaving a race cancels all tasks
    task = VehicleBuilder::BuildAsync(descriptor, BuildOptions());
    co_await task;
  } while (task->IsCancelled());
  if (!task->IsSuccess()) co_return;
  thumb = CaptureFavouriteThumb(task->Vehicle(), size);
  task->Vehicle()->object->Destroy();
}

// ---- files

bool VehicleThumbnails::ValidateFile(const std::string& path) {
  if (Files::Size(path) > LargestBrokenFile) return true;
  Files::Delete(path);
  return false;
}

}  // namespace KovraEngine::Vehicles
