#include "content/tracks/Surroundings.h"
#include "content/tracks/PieceModel.h"
#include "content/tracks/PieceParts.h"
#include "content/tracks/Scheme.h"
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

using KovraEngine::TrackManager, KovraEngine::TrackPiece;

namespace content {

Static<std::optional<Area>> Surroundings::sceneArea;

// Returns the piece of road at this z.
static Ref<TrackPiece> PieceAt(const TrackManager& track, float z) {
  for (const Ref<TrackPiece>& piece : track.ActiveTrackPieces())
    if (piece && z < piece->Exit->Position().z) return piece;
  return track.LastTrackPiece();
}

static const PropertyId nearLight = "_NearLight";

// Lights passing cars with the road's lamps. Road and walls don't need this, since their vertices contain the lamps' light.
static void LightCars(const TrackPiece& piece, const Transform& camera) {
  constexpr float carDistance = 7;  // m from the camera to the player's car
  constexpr float strength = .7f;   // share of the lamps' light that cars get
  const Vector3 car = camera.Position() + camera.Forward() * carDistance;
  const Vector3 light = LampLight(LoadPiece(piece.object->name).lamps, car - piece.Entrance->Position(), Vector3Up) * strength;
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

void Surroundings::AfterFrame() {
  const Ref<Camera> camera = Camera::Main();
  const Ref<TrackManager> track = object->Get<LevelController>()->trackManager;
  if (!camera || !track) return;
  const Vector3 eye = camera->object->Transform()->Position();
  const Ref<TrackPiece> piece = PieceAt(*track, eye.z);
  if (!piece) return;
  const Atmosphere atmosphere = AtmosphereAt(*piece, eye.z);
  // Skipped while the track manager blends colours, since the manager then applies the pieces' colour schemes itself.
  if (!track->IsColorGradingLerping()) UpdateLight(atmosphere, *camera->object);
  LightCars(*piece, *camera->object->Transform());
  UpdateSkyline(atmosphere.VisibleArea(), *piece, eye);
  UpdateWeather(HasSky(atmosphere.VisibleArea()));
  UpdateShops(*track, eye.z);
}

// Called when the colour scheme has changed: applies the light again in the next frame.
void Surroundings::OnSchemeChanged(Ref<ColorGradeScheme>) {
  shown.reset();
  isWeatherStopped = false;  // the new scheme has started its rain or snow, even if the camera is below ground
}

// ---- light and sky

// Returns the day of the race, since the light and the weather differ a little from day to day; see OnDay. Races with a seed always
// have the same day, so that all players on a leaderboard drive in the same conditions. Other races have day 0, the usual light.
static int DayOfRace() {
  const Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  const Ref<TrackManager> track = race && race->Level() ? race->Level()->trackManager : nullptr;
  return track && track->UsesSeed() ? track->MasterSeed() % daysThatDiffer : 0;
}

// Returns the scheme of the hour and weather that the race names, or null if it names none.
static Ref<ColorGradeScheme> SchemeOfRace() {
  const Row<DRace> race = GameEngine::currentRace.Get();
  const bool hasOwnScheme = race && EnumNames<COLORGRADE_ENVIRONMENT>::Find(race->colorGradeOverride);
  return hasOwnScheme && ColorGradeManager::IsInstantiated() ? ColorGradeManager::Instance()->ActiveScheme() : nullptr;
}

Ref<ColorGradeScheme> CurrentScheme(Area area) {
  if (!HasSky(area)) return UsualScheme(area);
  const Ref<ColorGradeScheme> schemeOfRace = SchemeOfRace();
  return OnDay(schemeOfRace ? schemeOfRace : UsualScheme(area), DayOfRace());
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

// Returns the rotation of the sun's light. It shines along streets, and onto the slopes beside mountain roads and the frozen sea.
// Otherwise it would only reach the tops of towers and ridges.
static Quaternion SunRotation(Area area, const ColorGradeScheme& scheme) {
  Vector3 direction = scheme.lightDirection->Forward();
  if (area == Area::Downtown) {
    direction.z = std::copysign(Magnitude(Vector2(direction.x, direction.z)), direction.z);
    direction.x *= .1f;
  }
  if (area == Area::Mountain) direction.x = -std::abs(direction.x);  // shines onto the slope on the left
  if (area == Area::Ice) direction.x = std::abs(direction.x);        // shines onto the slope on the right
  return LookRotation(direction);
}

void Surroundings::ApplyLight(const Atmosphere& atmosphere) {
  shown = atmosphere;
  const auto& [area, nextArea, scheme, nextScheme, progress] = atmosphere;
  scheme->ApplySettings();
  if (progress > 0) nextScheme->BlendSettings(progress);
  LightManager::Instance()->SetLightRotation(Slerp(SunRotation(area, *scheme), SunRotation(nextArea, *nextScheme), progress));

  const Material& from = *scheme->skyBoxMaterial;
  const Material& to = *nextScheme->skyBoxMaterial;
  for (const char* name : {"_SkyHigh", "_SkyLow", "_SunHaze"})
    sky->SetColor(name, from.GetColor(name).Mix(to.GetColor(name), progress));
  for (const char* name : {"_Clouds", "_LitWindows", "_Wet", "_SnowOnRoad"})
    sky->SetFloat(name, Lerp(from.GetFloat(name), to.GetFloat(name), progress));
  for (const char* name : {"_CloudLay", "_CloudRim"})
    sky->SetVector(name, Lerp(from.GetVector(name), to.GetVector(name), progress));
  ShaderGlobals().SetFloat("_SnowOnRoad", sky->GetFloat("_SnowOnRoad"));
}

// ---- skyline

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

// ---- rain and snow

static void SetWeatherActive(bool isActive) {
  const Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  const Ref<CameraWeatherFx> weather = race && race->Camera() ? race->Camera()->WeatherFx() : nullptr;
  if (!weather) return;
  weather->SetRainControllerActive(isActive);
  weather->SetSnowControllerSetAirParticlesActive(isActive);
}

// Stops rain and snow where the road leads below ground, and starts them again behind.
void Surroundings::UpdateWeather(bool isUnderSky) {
  if (!isUnderSky) {
    // Repeated in each frame, since the game starts rain and snow at the exit of every tunnel, even if another tunnel follows.
    SetWeatherActive(false);
    isWeatherStopped = true;
  } else if (isWeatherStopped) {
    SetWeatherActive(!KovraAudio::AudioManager::isInTunnel());  // in a tunnel, rain and snow only start at the exit
    isWeatherStopped = false;
  }
}

// ---- shops

// Fades the light of shop windows on the wet road.
void Surroundings::UpdateShops(const TrackManager& track, float eyeZ) {
  constexpr float lookAhead = 100;  // m; the last shops stand before the end of the street
  constexpr float speed = 2;        // brightness a second
  const Ref<TrackPiece> coming = PieceAt(track, eyeZ + lookAhead);
  if (!coming) return;
  const Atmosphere atmosphere = AtmosphereAt(*coming, eyeZ + lookAhead);
  // A street that leads out of the city centre has no shops. A street that leads there has shops behind its tunnel.
  const bool hasShops = atmosphere.nextArea == Area::Downtown && atmosphere.VisibleArea() == Area::Downtown;
  shopLight = Clamp(shopLight + (hasShops ? speed : -speed) * Clock::delta, 0, 1);
  ShaderGlobals().SetFloat("_Shops", shopLight);
}

}  // namespace content
