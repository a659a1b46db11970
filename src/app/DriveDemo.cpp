// A car to drive: ./play --demo drive, or drive:gtx for another one.
#include "app/Demo.h"
#include "content/tracks/Scheme.h"
#include "content/tracks/TrackMaker.h"
#include "core/Layers.h"
#include "core/Timers.h"
#include "engine/core/Core.h"
#include "engine/physics/Collider.h"
#include "engine/render/Camera.h"
#include "engine/render/Light.h"
#include "engine/render/Renderer.h"
#include "engine/storage/Resources.h"
#include "race/cameras/CarCamera.h"
#include "race/session/GameEngine.h"
#include "race/track/LevelController.h"
#include "vehicle/physics/DriftCar.h"
#include "vehicle/physics/DriftHandling.h"

using namespace engine;
using namespace content;

namespace {

Ref<SceneObject> AddPart(Ref<SceneObject> piece, const char* name, int layer, Ref<Mesh> drawn, Ref<Mesh> solid) {
  Ref<SceneObject> part = SceneObject::Create(name, piece);
  part->layer = layer;
  if (drawn) part->Add<MeshRenderer>()->mesh = drawn;
  if (solid) part->Add<MeshCollider>()->SetMesh(solid);
  return part;
}

// 2 km with every kind of bend, and a jump.
void BuildRoad(Ref<SceneObject> level) {
  static Static<std::vector<Piece>> pieces;
  Vector3 end(0, 0, -40);
  int number = 0;
  for (char shape : std::string_view("aabaedcagafahba")) {
    Piece& piece = pieces.emplace_back(MakePiece(Area::River, Shape(shape - 'a'), uint32_t(++number)));
    Ref<SceneObject> root = SceneObject::Create("piece", level);
    root->Transform()->SetPosition(end);
    AddPart(root, "road", Layers::EngineGround, piece.road.get(), piece.road.get());
    AddPart(root, "land", 0, piece.land.get(), nullptr);
    AddPart(root, "scenery", 0, piece.scenery.get(), nullptr);
    AddPart(root, "walls", Layers::EngineWall, nullptr, piece.walls.get());
    end += piece.exit;
  }
}

void AddLight(Ref<Camera> camera) {
  static Static<Owned<Material>> sky;
  sky = Material::Create("Sky");
  camera->object->Add<Skybox>()->material = sky.get();
  SetScheme(SchemeOf(Area::River, UsualHour(Area::River)), *SceneObject::Create("sun")->Add<Light>(), *sky);
}

float Begin(const std::string& car) {
  SceneObject::Create("timers")->Add<Timers>();
  Ref<GameEngine> race = Resources::Load<GameEngine>("GameEngine")->object->Copy()->Get<GameEngine>();
  Ref<LevelController> level = SceneObject::Create("level")->Add<LevelController>();
  BuildRoad(level->object);
  race->BeginFreeDrive(level, car.empty() ? "skylineR34" : car);
  AddLight(race->Camera()->Camera());
  return 6;
}

const Demo drive("drive", "a car to drive by touch, mouse and keys; drive:gtx takes another car", &Begin);

}  // namespace
