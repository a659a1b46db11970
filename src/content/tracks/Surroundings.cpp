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

// Moves the skyline closer to the camera, so that all of it is within the range of a race's camera, but behind the track.
static Owned<Mesh> MakeNearSkyline(Area area) {
  constexpr float nearest = 720, furthest = 960;  // m
  Owned<Mesh> mesh = MakeSkyline(area, 1);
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

// Lights passing cars with the lamps; road and walls have that light in their vertices.
static const PropertyId nearLight = "_NearLight";
static void LightCars(const TrackPiece& piece, const Camera& camera) {
  constexpr float distance = 7;  // m from the eye to the player's car
  const Vector3 position =
      camera.object->Transform()->Position() + camera.object->Transform()->Forward() * distance - piece.Entrance->Position();
  ShaderGlobals().SetVector(nearLight, Vector4(LampLight(LoadPiece(piece.object->name).lamps, position, Vector3Up) * .7f, 0));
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

// Applies light and weather again in the next frame.
void Surroundings::OnSchemeChanged(Ref<ColorGradeScheme>) {
  shown.reset();
  canRain = true;
}

void Surroundings::AfterFrame() {
  Ref<Camera> camera = Camera::Main();
  Ref<LevelController> level = object->Get<LevelController>();
  if (!camera || !level->trackManager) return;
  const Vector3 eye = camera->object->Transform()->Position();
  Ref<TrackPiece> piece = PieceBelow(*level, eye.z);
  if (!piece) return;
  const Atmosphere atmosphere = AtmosphereAt(*piece, eye.z);
  if (!level->trackManager->IsColorGradingLerping()) {  // otherwise the track manager applies the pieces' own schemes
    if (atmosphere != shown) Show(atmosphere);
    if (Ref<Skybox> box = camera->object->Get<Skybox>(); box && box->IsEnabled()) box->material = sky.get();
  }
  LightCars(*piece, *camera);
  const Area visibleArea = atmosphere.progress > .5f ? atmosphere.next : atmosphere.area;
  if (visibleArea != skylineArea) ShowSkyline(visibleArea);
  constexpr float lookAhead = 100;  // m; the last shops stand before the end of the street
  if (const Ref<TrackPiece> coming = PieceBelow(*level, eye.z + lookAhead)) ShowShops(AtmosphereAt(*coming, eye.z + lookAhead));
  SetPrecipitation(HasSky(visibleArea));
  const Vector3 from = piece->Entrance->Position(), to = piece->Exit->Position();
  skyline->Transform()->SetPosition({eye.x, Lerp(from.y, to.y, InverseLerp(from.z, to.z, eye.z)), eye.z});
}

// Returns the day of a race with a seed, whose weather is the same each time, and for all who compete on the same leaderboard.
static int DayOfRace() {
  const Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  const Ref<KovraEngine::TrackManager> track = race && race->Level() ? race->Level()->trackManager : nullptr;
  return track && track->UsesSeed() ? track->MasterSeed() % daysThatDiffer : 0;
}

Ref<ColorGradeScheme> CurrentScheme(Area area) {
  const bool isNamed =
      GameEngine::currentRace.Get() && EnumNames<COLORGRADE_ENVIRONMENT>::Find(GameEngine::currentRace->colorGradeOverride);
  Ref<ColorGradeScheme> scheme;
  if (isNamed && HasSky(area) && ColorGradeManager::IsInstantiated()) scheme = ColorGradeManager::Instance()->ActiveScheme();
  if (!scheme) scheme = UsualScheme(area);
  return scheme && HasSky(area) ? OnDay(scheme, DayOfRace()) : scheme;
}

Surroundings::Atmosphere Surroundings::AtmosphereAt(const TrackPiece& piece, float z) const {
  if (sceneArea) return {*sceneArea, *sceneArea, CurrentScheme(*sceneArea), CurrentScheme(*sceneArea)};
  const Area area = AreaOf(piece.coreBiome), next = piece.outroBiome == BIOME::NA ? area : AreaOf(piece.outroBiome);
  const float progress = InverseLerp(piece.Entrance->Position().z, piece.Exit->Position().z, z);
  // The light changes over the middle half of the piece, inside its tunnel.
  return {area, next, CurrentScheme(area), CurrentScheme(next), next == area ? 0 : Clamp01(progress * 2 - .5f)};
}

// Turns the sun so that it shines along streets, and onto mountains from their open side. From elsewhere it would only reach the
// tops of towers and ridges.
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

// Starts and stops rain and snow. Areas below ground are tunnels from end to end, so the tunnels' own entrances and exits don't
// count.
void Surroundings::SetPrecipitation(bool isBelowSky) {
  const bool couldRain = std::exchange(canRain, isBelowSky);
  if (couldRain && isBelowSky) return;
  const Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  const Ref<CameraWeatherFx> weather = race && race->Camera() ? race->Camera()->WeatherFx() : nullptr;
  if (!weather) return;
  // In a tunnel that leads outside, the tunnel's exit starts them.
  const bool isFalling = isBelowSky && !KovraAudio::AudioManager::isInTunnel();
  weather->SetRainControllerActive(isFalling);
  weather->SetSnowControllerSetAirParticlesActive(isFalling);
}

void Surroundings::Show(const Atmosphere& atmosphere) {
  shown = atmosphere;
  atmosphere.from->ApplySettings();
  if (atmosphere.progress > 0) atmosphere.to->BlendSettings(atmosphere.progress);
  LightManager::Instance()->SetLightRotation(
      Slerp(SunIn(atmosphere.area, *atmosphere.from), SunIn(atmosphere.next, *atmosphere.to), atmosphere.progress));

  const Material &from = *atmosphere.from->skyBoxMaterial, &to = *atmosphere.to->skyBoxMaterial;
  const float progress = atmosphere.progress;
  for (const char* name : {"_SkyHigh", "_SkyLow", "_SunHaze"})
    sky->SetColor(name, from.GetColor(name).Mix(to.GetColor(name), progress));
  for (const char* name : {"_Clouds", "_LitWindows", "_Wet", "_SnowOnRoad"})
    sky->SetFloat(name, Lerp(from.GetFloat(name), to.GetFloat(name), progress));
  for (const char* name : {"_CloudLay", "_CloudRim"})
    sky->SetVector(name, Lerp(from.GetVector(name), to.GetVector(name), progress));
  ShaderGlobals().SetFloat("_SnowOnRoad", sky->GetFloat("_SnowOnRoad"));
}

// Fades the light of shop windows on the wet road. Shops end where a street leads into a tunnel, and begin where it leaves one.
void Surroundings::ShowShops(const Atmosphere& atmosphere) {
  const bool hasShops = atmosphere.next == Area::Downtown && (atmosphere.area == Area::Downtown || atmosphere.progress > .5f);
  shopLight = Clamp(shopLight + (hasShops ? 2 : -2) * Clock::delta, 0, 1);
  ShaderGlobals().SetFloat("_Shops", shopLight);
}

void Surroundings::ShowSkyline(Area area) {
  skylineArea = area;
  if (!skyline) {
    skyline = SceneObject::Create("skyline", object);
    skyline->layer = Layers::DistantParallax;
    skyline->Add<MeshRenderer>()->castsShadow = false;
  }
  skyline->Get<MeshRenderer>()->mesh = Resources::Load<Mesh>("Track/Skyline/" + std::to_string(int(area)));
}

}  // namespace content
