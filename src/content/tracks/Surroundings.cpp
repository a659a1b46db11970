#include "content/tracks/Surroundings.h"
#include "content/tracks/Pieces.h"
#include "core/Layers.h"
#include "engine/core/Register.h"
#include "engine/render/Camera.h"
#include "engine/render/Light.h"
#include "engine/render/Renderer.h"
#include "engine/storage/Resources.h"
#include "race/track/TrackManager.h"

using KovraEngine::TrackPiece;

namespace content {

// Drawn towards the eye, so that all of it stands within sight of a race's camera and behind the track.
static Owned<Mesh> MakeNearSkyline(Area area) {
  constexpr float nearest = 720, furthest = 960, madeFrom = 240, madeTo = 3800;          // m
  Owned<Mesh> mesh = MakeSkyline(area, 1);
  for (Vertex& vertex : mesh->vertices) {
    const float far = std::max(Magnitude(Vector2(vertex.position.x, vertex.position.z)), 1.f);
    vertex.position *= Lerp(nearest, furthest, InverseLerp(madeFrom, madeTo, far)) / far;
  }
  mesh->Changed();
  return mesh;
}
static const ResourceMaker skylines("Track/Skyline/*", [](const std::string& path) {
  return MakeNearSkyline(Area(std::stoi(path.substr(path.rfind('/') + 1))));
}, ResourceSource::Anywhere);

static Ref<TrackPiece> PieceBelow(const LevelController& level, float z) {
  const auto& pieces = level.trackManager->ActiveTrackPieces();
  for (Ref<TrackPiece> piece : pieces) if (piece && z < piece->Exit->Position().z) return piece;
  return level.trackManager->LastTrackPiece();
}

// Road and walls have the light of their lamps in them; cars pass through it.
static const PropertyId nearLight = "_NearLight";
static void LightCars(const TrackPiece& piece, const Camera& camera) {
  constexpr float ahead = 7;                           // m from the eye to the player's car
  const Vector3 place = camera.object->Transform()->Position() + camera.object->Transform()->Forward() * ahead - piece.Entrance->Position();
  ShaderGlobals().SetVector(nearLight, Vector4(LampLight(LampsOf(piece.object->name), place, Vector3Up) * 0.7f, 0));
}
void Surroundings::AtDisable() { ShaderGlobals().SetVector(nearLight, Vector4(0)); }

void Surroundings::AfterFrame() {
  Ref<Camera> camera = Camera::Main();
  Ref<LevelController> level = object->Get<LevelController>();
  if (!camera || !level->trackManager || !level->SunLight) return;
  const Vector3 eye = camera->object->Transform()->Position();
  Ref<TrackPiece> piece = PieceBelow(*level, eye.z);
  if (!piece) return;
  const Area here = AreaOf(piece->coreBiome);
  Scheme scheme = SchemeOf(here, UsualHour(here));
  Area seen = here;
  if (piece->outroBiome != BIOME::NA) {
    const Area next = AreaOf(piece->outroBiome);
    const float share = InverseLerp(piece->Entrance->Position().z, piece->Exit->Position().z, eye.z);
    scheme = Blend(scheme, SchemeOf(next, UsualHour(next)), Clamp01(share * 2 - .5f));
    if (share > .5f) seen = next;
  }
  SetScheme(scheme, *level->SunLight, ShaderGlobals());
  LightCars(*piece, *camera);
  if (seen != shown) ShowSkyline(seen);
  skyline->Transform()->SetPosition({eye.x, piece->Entrance->Position().y, eye.z});
}

void Surroundings::ShowSkyline(Area area) {
  shown = area;
  if (!skyline) {
    skyline = SceneObject::Create("skyline", object);
    skyline->layer = Layers::DistantParallax;
    skyline->Add<MeshRenderer>()->castsShadow = false;
  }
  skyline->Get<MeshRenderer>()->mesh = Resources::Load<Mesh>("Track/Skyline/" + std::to_string(int(area)));
}

}  // namespace content
