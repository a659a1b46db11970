#include "content/tracks/Surroundings.h"
#include "content/tracks/PieceModel.h"
#include "content/tracks/PieceParts.h"
#include "content/tracks/Scheme.h"
#include "content/tracks/Skyline.h"
#include "core/Layers.h"
#include "engine/core/Frame.h"
#include "engine/render/Camera.h"
#include "engine/render/Light.h"
#include "engine/render/Renderer.h"
#include "engine/storage/ResourceMaker.h"
#include "engine/storage/Resources.h"
#include "game/audio/AudioManager.h"
#include "game/race/cameras/CarCamera.h"
#include "game/race/effects/CameraWeatherFx.h"
#include "game/race/effects/ColorGradeManager.h"
#include "game/race/effects/LightManager.h"
#include "game/race/track/TrackManager.h"

using KovraEngine::TrackPiece;

namespace content {

Static<std::optional<Area>> Surroundings::sceneArea;

// Returns a skyline that is closer to the camera: within the range of a race's camera, but still behind the track.
static Owned<Mesh> MakeNearSkyline(Area area) {
  constexpr float nearest = 720, furthest = 960;  // m
  Owned<Mesh> mesh = MakeSkyline(area);
  for (Vertex& vertex : mesh->vertices) {
    const float distance = std::max(Magnitude(Vector2(vertex.position.x, vertex.position.z)), 1.f);
    vertex.position *= Lerp(nearest, furthest, InverseLerp(nearestSkyline, furthestSkyline, distance)) / distance;
  }
  mesh->Changed();
  return mesh;
}
static const ResourceMaker skylines(
    "Track/Skyline/*", [](const std::string& path) { return MakeNearSkyline(Area(std::stoi(BaseName(path)))); },
    ResourceSource::OnAnyThread);

static Ref<TrackPiece> PieceBelow(const LevelController& level, float z) {
  const auto& pieces = level.trackManager->ActiveTrackPieces();
  for (Ref<TrackPiece> piece : pieces)
    if (piece && z < piece->Exit->Position().z) return piece;
  return level.trackManager->LastTrackPiece();
}

static const PropertyId nearLight = "_NearLight";

// Lights passing cars with the road's lamps. Road and walls don't need this, since their vertices contain the lamps' light.
static void LightCars(const TrackPiece& piece, const Camera& camera) {
  constexpr float distance = 7;    // m from the eye to the player's car
  constexpr float strength = .7f;  // share of the lamps' light that cars get
  const Vector3 position =
      camera.object->Transform()->Position() + camera.object->Transform()->Forward() * distance - piece.Entrance->Position();
  const Vector3 light = LampLight(LoadPiece(piece.object->name).lamps, position, Vector3Up) * strength;
  ShaderGlobals().SetVector(nearLight, Vector4(light, 0));
}

void Surroundings::AtCreation() {
  sky = Material::Create("Sky");
  ColorGradeManager::ActiveSchemeChanged.Add<&Surroundings::OnSchemeChanged>(this);
}

void Surroundings::AtDisable() {
  ShaderGlobals().SetVector(nearLight, Vector4(0));
  ShaderGlobals().SetFloat("_SnowOnRoad", 0);
  ShaderGlobals().SetFloat("_Shops", 0);
}

// Called when the colour scheme has changed: applies the light again in the next frame. The new scheme has also started its rain or
// snow, even if the camera is below ground.
void Surroundings::OnSchemeChanged(Ref<ColorGradeScheme>) {
  shown.reset();
  hasWeatherStarted = true;
}

void Surroundings::AfterFrame() {
  const Ref<Camera> camera = Camera::Main();
  const Ref<LevelController> level = object->Get<LevelController>();
  if (!camera || !level->trackManager) return;
  const Vector3 eye = camera->object->Transform()->Position();
  const Ref<TrackPiece> piece = PieceBelow(*level, eye.z);
  if (!piece) return;
  const Atmosphere atmosphere = AtmosphereAt(*piece, eye.z);
  // Skipped while the track manager blends colours, since the manager then applies the pieces' colour schemes itself.
  if (!level->trackManager->IsColorGradingLerping()) UpdateLight(atmosphere, *camera->object);
  LightCars(*piece, *camera);
  UpdateSkyline(atmosphere.VisibleArea(), *piece, eye);
  UpdateWeather(HasSky(atmosphere.VisibleArea()));

  constexpr float lookAhead = 100;  // m; the last shops stand before the end of the street
  const Ref<TrackPiece> coming = PieceBelow(*level, eye.z + lookAhead);
  if (coming) UpdateShops(AtmosphereAt(*coming, eye.z + lookAhead));
}

// Returns the day whose variation of light and weather a race shows. Races with a seed always have the same one, so that all
// players on a leaderboard drive in the same conditions. Other races have day 0, the usual light.
static int DayOfRace() {
  const Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  const Ref<KovraEngine::TrackManager> track = race && race->Level() ? race->Level()->trackManager : nullptr;
  return track && track->UsesSeed() ? track->MasterSeed() % daysThatDiffer : 0;
}

Ref<ColorGradeScheme> CurrentScheme(Area area) {
  if (!HasSky(area)) return UsualScheme(area);
  const bool isNamed =
      GameEngine::currentRace.Get() && EnumNames<COLORGRADE_ENVIRONMENT>::Find(GameEngine::currentRace->colorGradeOverride);
  Ref<ColorGradeScheme> scheme;
  if (isNamed && ColorGradeManager::IsInstantiated()) scheme = ColorGradeManager::Instance()->ActiveScheme();
  if (!scheme) scheme = UsualScheme(area);
  return OnDay(scheme, DayOfRace());
}

Surroundings::Atmosphere Surroundings::AtmosphereAt(const TrackPiece& piece, float z) const {
  const Area area = sceneArea ? *sceneArea : AreaOf(piece.coreBiome);
  const bool isTransition = !sceneArea && piece.outroBiome != BIOME::NA;
  const Area next = isTransition ? AreaOf(piece.outroBiome) : area;
  const float progress = InverseLerp(piece.Entrance->Position().z, piece.Exit->Position().z, z);
  return {.area = area,
      .nextArea = next,
      .scheme = CurrentScheme(area),
      .nextScheme = CurrentScheme(next),
      // The light changes over the middle half of the piece, inside its tunnel.
      .progress = next == area ? 0 : Clamp01(progress * 2 - .5f)};
}

void Surroundings::UpdateLight(const Atmosphere& atmosphere, SceneObject& camera) {
  if (atmosphere != shown) ApplyLight(atmosphere);
  const Ref<Skybox> box = camera.Get<Skybox>();
  if (box && box->IsEnabled()) box->material = sky.get();
}

// Turns the sun so that it shines along streets, and onto the slopes beside mountain roads and the frozen sea. Otherwise it would
// only reach the tops of towers and ridges.
static Quaternion SunIn(Area area, const ColorGradeScheme& scheme) {
  Vector3 direction = scheme.lightDirection->Forward();
  if (area == Area::Downtown) {
    direction.z = std::copysign(Magnitude(Vector2(direction.x, direction.z)), direction.z);
    direction.x *= .1f;
  }
  if (area == Area::Mountain) direction.x = -std::abs(direction.x);
  if (area == Area::Ice) direction.x = std::abs(direction.x);
  return LookRotation(direction);
}

void Surroundings::ApplyLight(const Atmosphere& atmosphere) {
  shown = atmosphere;
  atmosphere.scheme->ApplySettings();
  if (atmosphere.progress > 0) atmosphere.nextScheme->BlendSettings(atmosphere.progress);
  LightManager::Instance()->SetLightRotation(
      Slerp(SunIn(atmosphere.area, *atmosphere.scheme), SunIn(atmosphere.nextArea, *atmosphere.nextScheme), atmosphere.progress));

  const Material &from = *atmosphere.scheme->skyBoxMaterial, &to = *atmosphere.nextScheme->skyBoxMaterial;
  const float progress = atmosphere.progress;
  for (const char* name : {"_SkyHigh", "_SkyLow", "_SunHaze"})
    sky->SetColor(name, from.GetColor(name).Mix(to.GetColor(name), progress));
  for (const char* name : {"_Clouds", "_LitWindows", "_Wet", "_SnowOnRoad"})
    sky->SetFloat(name, Lerp(from.GetFloat(name), to.GetFloat(name), progress));
  for (const char* name : {"_CloudLay", "_CloudRim"})
    sky->SetVector(name, Lerp(from.GetVector(name), to.GetVector(name), progress));
  ShaderGlobals().SetFloat("_SnowOnRoad", sky->GetFloat("_SnowOnRoad"));
}

// Keeps the skyline round the camera, at the height of the road.
void Surroundings::UpdateSkyline(Area area, const TrackPiece& piece, Vector3 eye) {
  if (!skyline) {
    skyline = SceneObject::Create("skyline", object);
    skyline->layer = Layers::DistantParallax;
    skyline->Add<MeshRenderer>()->castsShadow = false;
  }
  if (area != skylineArea) {
    skylineArea = area;
    skyline->Get<MeshRenderer>()->mesh = Resources::Load<Mesh>("Track/Skyline/" + std::to_string(int(area)));
  }
  const Vector3 from = piece.Entrance->Position(), to = piece.Exit->Position();
  skyline->Transform()->SetPosition({eye.x, Lerp(from.y, to.y, InverseLerp(from.z, to.z, eye.z)), eye.z});
}

// Starts rain and snow where the road leads out of the areas below ground, and stops them where it leads back. Below ground, this
// is repeated in each frame, since the game starts rain and snow at the exit of every tunnel, even if another tunnel follows.
void Surroundings::UpdateWeather(bool isUnderSky) {
  const bool wasStarted = std::exchange(hasWeatherStarted, isUnderSky);
  if (wasStarted && isUnderSky) return;
  const Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  const Ref<CameraWeatherFx> weather = race && race->Camera() ? race->Camera()->WeatherFx() : nullptr;
  if (!weather) return;
  // Rain and snow don't fall in a tunnel; its exit starts them.
  const bool isFalling = isUnderSky && !KovraAudio::AudioManager::isInTunnel();
  weather->SetRainControllerActive(isFalling);
  weather->SetSnowControllerSetAirParticlesActive(isFalling);
}

// Fades the light of shop windows on the wet road. Shops end where a street leads into a tunnel, and begin where it leaves one.
void Surroundings::UpdateShops(const Atmosphere& atmosphere) {
  constexpr float speed = 2;  // brightness a second
  const bool hasShops = atmosphere.nextArea == Area::Downtown && (atmosphere.area == Area::Downtown || atmosphere.progress > .5f);
  shopLight = Clamp(shopLight + (hasShops ? speed : -speed) * Clock::delta, 0, 1);
  ShaderGlobals().SetFloat("_Shops", shopLight);
}

}  // namespace content
