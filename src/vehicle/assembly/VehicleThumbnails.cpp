#include "vehicle/assembly/VehicleThumbnails.h"
#include "content/screens/Stage.h"
#include "core/Layers.h"
#include "data/sheets/common/Quality.h"
#include "engine/render/Light.h"
#include "engine/storage/Files.h"
#include "vehicle/assembly/VehicleBuilder.h"

using namespace engine;

namespace KovraEngine::Vehicles {

// Light and air of the garage, for one picture.
class GarageLight {
 public:
  explicit GarageLight(float height) : sun(SceneObject::Create("Light")) {
    Ref<Light> light = sun->Add<Light>();
    content::LightHall(*light, ShaderGlobals(), height);
    light->cullingMask = LayerMasks::Vehicle;
  }
  ~GarageLight() {
    ShaderGlobals() = before;
    sun->Destroy();
  }
  GarageLight(const GarageLight&) = delete;
  GarageLight& operator=(const GarageLight&) = delete;
 private:
  const GlobalValues before = ShaderGlobals();
  Ref<SceneObject> sun;
};

Owned<Texture> VehicleThumbnails::CaptureFavouriteThumb(const VehicleDescriptor& descriptor, int size) {
  VehicleBuildOptions options;
  options.Quality = Data_Common::Quality().High();
  const Ref<Vehicle> car = VehicleBuilder::Build(descriptor, options);
  if (!car) return nullptr;
  car->object->Transform()->SetPosition(car->CenterOffset() + Vector3(-1740, 4710, 1740));       // where nothing else is
  car->SetLayer(Layers::Vehicle);
  car->SetLightsEnabled(true);

  const GarageLight light(car->object->Transform()->Position().y);
  const Ref<Camera> camera = SceneObject::Create("_VehicleThumbnailCamera", car->object)->Add<Camera>();
  camera->SetEnabled(false);
  camera->object->Transform()->SetLocalPosition({-2.48f, .91f, 4.49f});
  camera->object->Transform()->SetLocalEulerAngles({1.909f, 148.848f, -.376f});
  camera->fieldOfView = 42.9f, camera->SetAspect(1);
  camera->cullingMask = LayerMasks::Vehicle;
  camera->clear = Camera::Clear::Colour, camera->background = {0, 0, 0, 0};
  const Owned<RenderTexture> picture = RenderTexture::Create(size, size, 4);
  camera->target = picture.get();
  camera->Render();
  Owned<Texture> thumb = picture->Read();
  thumb->wrap = TextureWrap::Clamp;
  car->object->Destroy();
  return thumb;
}

bool VehicleThumbnails::DeleteIfBroken(const std::string& path) {
  if (Files::Size(path) > LargestBrokenFile) return false;
  Files::Delete(path);
  return true;
}

}  // namespace KovraEngine::Vehicles
