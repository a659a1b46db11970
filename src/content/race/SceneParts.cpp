/*
 * Builds what the scenes around a race have in common: a stretch of road, and a camera and car
 * that one animation moves. BiomeIn reads a biome from a path; Backdrop turns its biome into an
 * area, which selects both the road piece and the skyline. AddCarAndCamera puts camera, car,
 * animator and swapper under one root.
 */
#include "content/race/SceneParts.h"
#include "content/PathParts.h"
#include "content/tracks/AreaInfo.h"
#include "content/tracks/PieceNames.h"
#include "core/Layers.h"
#include "engine/core/Declaration.h"
#include "engine/render/Camera.h"
#include "engine/storage/Resources.h"
#include "game/race/cameras/CameraLook.h"
#include "game/race/cameras/NarrowScreenView.h"
#include "game/race/cinematics/VehicleAnimationSwapper.h"
#include "game/race/effects/ColorGradeCamera.h"

using KovraEngine::VehicleAnimationSwapper;

namespace content {

std::optional<BIOME> BiomeIn(const std::string& path) {
  const std::optional<BIOME> biome = EnumNames<BIOME>::Find(SplitAt(BaseName(path), '_').second);
  // An unknown name passes this test too, as an empty optional differs from every value, but then
  // the result is empty anyway.
  const bool isPlace = biome != BIOME::NA && biome != BIOME::X;  // the names for "no biome" and "any biome"
  return isPlace ? biome : std::nullopt;
}

void Backdrop::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(biome);
}

// Two pieces meet at the object's origin, where every road is straight and level.
void Backdrop::AtCreation() {
  const Area area = AreaOf(biome);
  const Ref<SceneObject> piece = Resources::Load<SceneObject>("Development/Trackpieces/" + PrerollOf(area));
  // The exit's position serves as the piece's length: with an exit at (0, 0, 100), the copies
  // stand at z = -100 and 0, so the first one ends where the second begins.
  const Vector3 length = piece->Child("exit")->Transform()->LocalPosition();
  for (const Vector3& position : {-length, Vector3Zero}) piece->Copy(object)->Transform()->SetLocalPosition(position);

  const Ref<MeshRenderer> skyline = SceneObject::Create("Skyline", object)->Add<MeshRenderer>();
  // The mesh is named by the area's number, so renumbering Area would change which skyline is
  // loaded.
  skyline->mesh = Resources::Load<Mesh>("Track/Skyline/" + std::to_string(int(area)));
  skyline->castsShadow = false;
  skyline->object->layer = Layers::DistantParallax;
}

static void AddSceneCamera(SceneObject& root) {
  const Ref<SceneObject> object = SceneObject::Create("Camera", &root);
  object->tag = "MainCamera";
  const Ref<Camera> camera = object->Add<Camera>();
  camera->fieldOfView = 46;
  camera->nearPlane = .2f;
  camera->farPlane = 1500;
  object->Add<ColorGradeCamera>();
  object->Add<KovraEngine::MinViewWidth>();
  const Ref<KovraEngine::CameraLook> look = object->Add<KovraEngine::CameraLook>();
  // Look and Aside are children of the root, not of the camera, so they don't move along with it.
  look->lookTarget = SceneObject::Create("Look", &root)->Transform();
  look->aside = SceneObject::Create("Aside", &root)->Transform();
}

Ref<VehicleAnimationSwapper> AddCarAndCamera(SceneObject& root, const char* animation) {
  AddSceneCamera(root);
  const Ref<SceneObject> car = SceneObject::Create("Car", &root);
  root.Add<Animator>()->SetController(animation);
  const Ref<VehicleAnimationSwapper> swapper = root.Add<VehicleAnimationSwapper>();
  swapper->carTransform = car->Transform();
  swapper->triggerAnimationOnAwake = false;
  return swapper;
}

}  // namespace content
