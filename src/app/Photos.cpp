// Runs during the build: takes pictures of the game's locations, which the interface shows.
#include <filesystem>
#include "content/pictures/Places.h"
#include "content/tracks/PieceModel.h"
#include "content/tracks/Signs.h"
#include "engine/core/Option.h"
#include "engine/core/Program.h"
#include "engine/render/Camera.h"
#include "engine/render/Display.h"
#include "engine/render/Light.h"
#include "engine/render/Renderer.h"
#include "engine/storage/Files.h"
#include "engine/storage/Resources.h"
#include "game/vehicle/assembly/VehicleBuilder.h"
#include "game/vehicle/assembly/VehicleThumbnails.h"

using namespace engine;
using KovraEngine::Vehicles::Vehicle, KovraEngine::Vehicles::VehicleBuilder;

namespace content {
namespace {

constexpr int size = 1280;  // pixels per side; wide and upright screens show a part of it

// A location, optionally with a car that comes towards the camera. The road then moves below the car while the picture is taken,
// which blurs it like a long exposure. The road runs along z, away from the camera; x points to the right, y up. All lengths are in
// metres, all angles in degrees.
class PhotoScene {
 public:
  explicit PhotoScene(const Place& place) : place(place) {
    SetLight();
    BuildRoad();
    SetUpCamera();
    if (HasCar()) {
      const Vector3 position = piece.PositionAt(88, 0);  // far enough from the start for road behind the car
      PlaceCar(position);
      PointCameraAtCar(position);
    } else PointCameraAlongRoad();
    if (HasSky(place.area)) AddSkyline();
  }
  ~PhotoScene() { root->Destroy(); }
  PhotoScene(const PhotoScene&) = delete;
  PhotoScene& operator=(const PhotoScene&) = delete;

  Owned<Texture> Take() {
    // The picture is the average of this many renderings. The blur of a moving road needs more renderings.
    const int count = HasCar() ? 16 : 4;
    for (int i = 0; i < count; ++i) {
      if (HasCar()) Drive(float(i) / float(count));
      camera->accumulatedFrames = i;
      camera->Render();
    }
    return picture->Read();
  }

 private:
  bool HasCar() const { return !place.car.empty(); }

  // ---- the place
  void SetLight() {
    Scheme scheme = SchemeOf(place.area, place.hour);
    if (HasCar()) scheme.sunDirection = Euler(-7, -14, 0) * Vector3Forward;  // low, and facing the car's front
    SetScheme(scheme, *sun, *sky);
  }
  Ref<MeshRenderer> Add(const Ref<SceneObject>& parent, Mesh& mesh, Vector3 position) {
    const Ref<MeshRenderer> renderer = SceneObject::Create("part", parent)->Add<MeshRenderer>();
    renderer->mesh = &mesh;
    renderer->object->Transform()->SetLocalPosition(position);
    return renderer;
  }
  void BuildRoad() {
    constexpr int pieceCount = 4;  // enough pieces for the road to reach the horizon
    for (int i = 0; i < pieceCount; ++i) {
      const Vector3 position = piece.exit * float(i);
      Add(road, *piece.road, position)->SetSharedMaterial(asphalt.get());
      Add(road, *piece.land, position);
      Add(road, *piece.scenery, position);
    }
  }
  void AddSkyline() {
    const Ref<Mesh> skyline = Resources::Load<Mesh>("Track/Skyline/" + std::to_string(int(place.area)));
    const float cameraZ = camera->object->Transform()->LocalPosition().z;
    Add(root, *skyline, {0, 0, cameraZ})->castsShadow = false;  // the skyline is as far from the camera as in a race
  }

  // ---- the camera
  void SetUpCamera() {
    camera->SetEnabled(false);  // only renders when Take() requests it
    camera->target = picture.get();
    camera->farPlane = 1500;
    camera->fieldOfView = 68;
    camera->object->Add<Skybox>()->material = sky.get();
  }
  // Places the camera in the middle of the road, at the height of a driver's eyes.
  void PointCameraAlongRoad() {
    constexpr float eyeHeight = 1.1f;
    const Ref<Transform> pose = camera->object->Transform();
    pose->SetPosition(piece.PositionAt(10, 0, eyeHeight));
    pose->SetRotation(Euler(-5, -8, 0));  // slightly up and to the left, so that the road doesn't divide the picture into halves
  }
  // Places the camera low in front of the car, looking up at it, so that the car looks large and fast.
  void PointCameraAtCar(Vector3 carPosition) {
    constexpr float tilt = 3;
    const Ref<Transform> pose = camera->object->Transform();
    pose->SetPosition(carPosition + Vector3(-2.5f, .42f, -4.7f));
    pose->LookAt(carPosition + Vector3(0, 1.3f, 0));
    pose->SetRotation(pose->Rotation() * Euler(0, 0, tilt));
  }

  // ---- the car
  void PlaceCar(Vector3 position) {
    KovraEngine::Vehicles::VehicleBuildOptions options = KovraEngine::Vehicles::VehicleThumbnails::BuildOptions();
    options.Environment = DLevel::eEnvironment::LosAngeles;  // outdoors: paint and windows would reflect the garage's lamps
    car = VehicleBuilder::Build("Car=" + std::string(place.car) + ";Paint=paint_gloss_redatomic", options);
    car->object->SetParent(root, KeptPose::Local);
    car->object->Transform()->SetLocalPosition(position);
    car->object->Transform()->SetLocalRotation(Euler(0, 180, 0));  // towards the camera
    for (const Ref<Transform>& wheel : car->WheelTransforms) wheelRotations.push_back(wheel->LocalRotation());
  }
  // Moves the road below the car, and turns the wheels. progress: the part of the exposure that is over, from 0 to 1
  void Drive(float progress) {
    constexpr float distance = 1;
    constexpr float wheelAngle = 40;  // less than on a real car, so that the spokes stay visible
    road->Transform()->SetLocalPosition({0, 0, distance * progress});
    for (size_t wheel = 0; wheel < wheelRotations.size(); ++wheel)
      car->WheelTransforms[wheel]->SetLocalRotation(wheelRotations[wheel] * Euler(wheelAngle * progress, 0, 0));
  }

  const Place& place;
  const Piece& piece = LoadPiece(PieceName(place.area, Shape::Straight, place.variant));
  const Ref<SceneObject> root = SceneObject::Create("Place");
  const Ref<SceneObject> road = SceneObject::Create("Road", root);
  const Ref<Light> sun = SceneObject::Create("Sun", root)->Add<Light>();
  const Ref<Camera> camera = SceneObject::Create("Camera", root)->Add<Camera>();
  const Owned<Material> sky = Material::Create("Sky");
  const Owned<Material> asphalt = Material::Create("Kovra/VF_Shadows_Dual_Spec");  // the shader of roads in races
  const Owned<RenderTexture> picture = RenderTexture::Create(size, size, {.format = TextureFormat::ARGBHalf});
  Ref<Vehicle> car;
  std::vector<Quaternion> wheelRotations;
};

// Takes all photos, and ends the program. Runs once the game is initialized.
void TakePhotos(const std::string& folder) {
  std::filesystem::create_directories(folder);
  Display::emulatesGpu = true;  // the pictures are the same on every machine
  Display::Open(Display::Kind::OffScreen);
  ShowSigns();  // draws the texts of road signs, which would otherwise be empty
  for (const Place& place : Places())
    Files::WriteAllBytes(folder + "/" + std::string(place.name) + ".jpg", PhotoScene(place).Take()->EncodeJpeg(/*quality=*/90));
  Program::Quit();
}
const Option photos(
    "photos", "FOLDER", "with --headless: saves the photos of places that the menus show", &TakePhotos, Option::Mode);

}  // namespace
}  // namespace content
