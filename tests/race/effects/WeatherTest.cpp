#include "content/tracks/Scheme.h"
#include "content/tracks/Surroundings.h"
#include "engine/render/Camera.h"
#include "engine/render/Shader.h"
#include "game/audio/AudioManager.h"
#include "game/boot/DQuality.h"
#include "game/data/sheets/common/Quality.h"
#include "game/profile/UserSettingsData.h"
#include "game/race/effects/CameraWeatherFx.h"
#include "game/race/effects/ColorGradeCamera.h"
#include "game/race/effects/LightManager.h"
#include "game/race/effects/RainController.h"
#include "game/race/effects/SnowController.h"
#include "game/race/track/TrackManager.h"
#include "game/race/track/TrackPiece.h"
#include "tests/World.h"
#include "tests/race/CarVisibility.h"
#include "tests/race/RaceBench.h"
#include "tests/race/WholeRace.h"

using namespace engine;
using enum COLORGRADE_ENVIRONMENT;

// Returns the global shader value with this name.
static float ShaderValue(const char* name) { return ShaderGlobals().GetFloat(name); }

TEST(ColorGrade, EveryEnvironmentHasASchemeThatIsAppliedOnce) {
  ColorGradeManager& colors = *ColorGradeManager::Instance();
  int changes = 0;
  const Subscription schemeSubscription = ColorGradeManager::ActiveSchemeChanged.Add([&](ColorGradeManager::Scheme) { ++changes; });
  for (auto& [name, value] : EnumNames<COLORGRADE_ENVIRONMENT>::All()) {
    const auto environment = COLORGRADE_ENVIRONMENT(value);
    if (environment == NONE || environment == MAX) continue;
    changes = 0;
    colors.ApplyScheme(environment);
    colors.ApplyScheme(environment);
    EXPECT_EQ(changes, 1) << name;
    colors.ApplyScheme(environment, {.forceUpdate = true});
    EXPECT_EQ(changes, 2) << name;
    ASSERT_TRUE(colors.LastAppliedScheme()) << name;
    EXPECT_TRUE(colors.LastAppliedScheme()->lightDirection) << name;
    EXPECT_TRUE(colors.LastAppliedScheme()->skyBoxMaterial) << name;
  }
  const world::CapturedLog log;
  colors.ApplyScheme(NONE, {.forceUpdate = true});
  EXPECT_TRUE(log.Has("Assignment type is NONE"));
  EXPECT_EQ(ColorGradeManager::CurrentEnvironment(), cgScheme_SITunnel);
}

TEST(ColorGrade, BlendsFromTheSchemeThatWasApplied) {
  ColorGradeManager& colors = *ColorGradeManager::Instance();
  colors.LerpScheme(cgScheme_LAOvercast, 1);  // no initial scheme
  colors.ApplyScheme(cgScheme_LAOvercast, {.forceUpdate = true});
  const float fogInRain = ShaderValue("_FogDensity");
  colors.ApplyScheme(cgScheme_LA, {.forceUpdate = true});
  const float fogByDay = ShaderValue("_FogDensity");
  ASSERT_NE(fogByDay, fogInRain);
  for (float share : {0.f, .25f, 1.f, 1.5f}) {
    colors.ApplyScheme(cgScheme_LA, {.forceUpdate = true});
    colors.LerpScheme(cgScheme_LAOvercast, share);
    EXPECT_FLOAT_EQ(ShaderValue("_FogDensity"), fogByDay + (fogInRain - fogByDay) * share) << share;
    EXPECT_EQ(ColorGradeManager::CurrentEnvironment(), cgScheme_LA);
  }
  colors.ForceUpdateHalfNow(true);
  EXPECT_FLOAT_EQ(ShaderValue("_FogDensity"), fogByDay / 2);
  colors.ForceUpdateHalfNow(false);
  EXPECT_FLOAT_EQ(ShaderValue("_FogDensity"), fogByDay);
}

TEST(ColorGrade, ChoosesOnlyWeatherThatThePlaceHas) {
  using Place = DLevel::eEnvironment;
  const std::map<Place, std::set<COLORGRADE_ENVIRONMENT>> expected{{Place::LosAngeles, {cgScheme_LA, cgScheme_LADusk}},
      {Place::Siberia, {cgScheme_siberiaB, cgScheme_SIOvercast, cgScheme_SIDay}}, {Place::Cuba, {cgScheme_cuba}},
      {Place::Garage, {NONE}}};
  for (const auto& [place, weathers] : expected) {
    std::set<COLORGRADE_ENVIRONMENT> drawn;
    for (int i = 0; i < 60; ++i) drawn.insert(ColorGradeManager::RandomGradingFromEnviro(place));
    EXPECT_EQ(drawn, weathers) << int(place);
  }
}

TEST(ColorGrade, ChangesOnlyMaterialsWithTheGivenValue) {
  const Owned<Material> matching = Material::Create("Flare");
  const Owned<Material> other = Material::Create("Flare");
  const Owned<Material> withoutProperty = Material::Create("Sky");
  const Owned<Material> last = Material::Create("Flare");
  matching->SetFloat("_Color", 1);
  other->SetFloat("_Color", 2);
  last->SetFloat("_Color", 1);
  ColorGradeManager& colors = *ColorGradeManager::Instance();
  colors.enviroMaterials = {matching.get(), nullptr, other.get(), withoutProperty.get(), last.get()};
  const world::CapturedLog log;
  colors.BatchFloatOnMaterial("_Color", /*val=*/5, /*valueMask=*/1);
  EXPECT_EQ(matching->GetFloat("_Color"), 5);
  EXPECT_EQ(other->GetFloat("_Color"), 2);
  EXPECT_EQ(last->GetFloat("_Color"), 1);  // after a material without this property, which ends the loop
  EXPECT_TRUE(log.Has("doesn't have property: _Color"));
  EXPECT_TRUE(log.Has("1 materials were changed. 1 materials were ignored"));
}

TEST(ColorGrade, ARacesOwnWeatherAppliesEverywhereExceptInTunnels) {
  RaceBench bench;
  ColorGradeManager& colors = *ColorGradeManager::Instance();
  bench.race->SetCGEnvironment(cgScheme_LAOvercast);
  const auto river = content::CurrentScheme(content::Area::River);
  EXPECT_NE(river, content::CurrentScheme(content::Area::Quarry));  // the race has no weather of its own
  bench.rules.colorGradeOverride = "cgScheme_LAOvercast";
  EXPECT_EQ(content::CurrentScheme(content::Area::River), colors.ActiveScheme());
  EXPECT_EQ(content::CurrentScheme(content::Area::Quarry), colors.ActiveScheme());
  EXPECT_NE(content::CurrentScheme(content::Area::Tunnel), colors.ActiveScheme());
}

TEST(ColorGrade, ARacesLookDependsOnItsSeed) {
  RaceBench bench;
  bench.level->trackManager = bench.level->object->Add<KovraEngine::TrackManager>();
  const auto lookOf = [&](int seed, content::Area area) {
    bench.level->trackManager->SetSeed(seed);
    return content::CurrentScheme(area);
  };
  using enum content::Area;
  const auto first = lookOf(1001, River), second = lookOf(1002, River);
  EXPECT_NE(first, second);
  EXPECT_NE(first->lightDirection->Forward(), second->lightDirection->Forward());
  EXPECT_EQ(first, lookOf(1001, River));
  EXPECT_EQ(lookOf(1001, Tunnel), lookOf(1002, Tunnel));  // tunnels have no sky
  EXPECT_EQ(lookOf(-1, River), content::UsualScheme(River));
}

TEST(CameraWeather, FollowsTheSchemeAndTheGraphics) {
  RaceBench bench;
  ColorGradeManager& colors = *ColorGradeManager::Instance();
  bench.AddPlayer("skylineR34");
  const Ref<SceneObject> rig = SceneObject::Create("rig");
  SceneObject::Create("eye", rig)->Add<Camera>();
  struct Case {
    COLORGRADE_ENVIRONMENT weather;
    Row<DQuality> quality;
    bool rains = false;
    bool snows = false;
  };
  auto& quality = Data_Common::Quality();
  const Case cases[] = {
      {.weather = cgScheme_LAOvercast, .quality = quality.High(), .rains = true},
      {.weather = cgScheme_SIOvercast, .quality = quality.Medium(), .snows = true},
      {.weather = cgScheme_LADusk, .quality = quality.High()},
      {.weather = cgScheme_LAOvercast, .quality = quality.Low()},
  };
  for (const Case& each : cases) {
    UserSettingsData::SetQualityLevel(each.quality);
    bench.race->SetCGEnvironment(each.weather);
    colors.ApplyScheme(each.weather, {.forceUpdate = true});
    const Ref<CameraWeatherFx> weather = CameraWeatherFx::Bind(rig->Transform());
    world::Frames(3);
    EXPECT_EQ(weather->Rain()->IsEnabled(), each.rains);
    EXPECT_EQ(weather->Snow()->IsEnabled(), each.snows);
    EXPECT_EQ(weather->Rain()->m_Cone->object->IsActive(), each.rains);

    weather->SetRainControllerActive(false);  // into a tunnel, and out again
    EXPECT_FALSE(weather->Rain()->m_Cone->object->IsActive());
    weather->SetRainControllerActive(true);
    EXPECT_EQ(weather->Rain()->m_Cone->object->IsActive(), each.rains);
    weather->object->Destroy();
  }
}

TEST(CameraWeather, DropsCoverTheWholePicture) {
  RaceBench bench;
  const Ref<SceneObject> rig = SceneObject::Create("rig");
  const Ref<Camera> eye = SceneObject::Create("eye", rig)->Add<Camera>();
  ColorGradeManager::Instance()->ApplyScheme(cgScheme_LAOvercast, {.forceUpdate = true});
  const Ref<CameraWeatherFx> weather = CameraWeatherFx::Bind(rig->Transform());
  for (bool isPortrait : {true, false}) {
    SetScreenFormat(isPortrait);
    for (float fieldOfView : {50.f, 100.f}) {
      SCOPED_TRACE(testing::Message() << "portrait: " << isPortrait << ", field of view: " << fieldOfView);
      eye->fieldOfView = fieldOfView;
      world::Frames(2);
      const ParticleSystem& drops = *weather->Rain()->m_ScreenParticles[0];
      const Vector3 corner =
          eye->WorldToViewport(drops.object->Transform()->TransformPoint(drops.settings.volume * drops.settings.shapeScale));
      EXPECT_NEAR(corner.x, 1, .01f);
      EXPECT_NEAR(corner.y, 1, .01f);
    }
  }
}

TEST(CameraWeather, DoesNotRainUnderground) {
  WholeRace whole({.rivals = 0});
  whole.rules.level = "track_SI_BNK_siloDropDropDrop";
  whole.rules.colorGradeOverride = "cgScheme_LAOvercast";
  whole.Start();
  EXPECT_TRUE(KovraAudio::AudioManager::isInTunnel());
  for (int second = 0; second < 25; ++second) {
    world::Play(1);
    ASSERT_FALSE(whole.race->Camera()->WeatherFx()->Rain()->IsEnabled()) << second;
  }
}

TEST(CameraWeather, IsResetWhenARaceIsRestartedInATunnel) {
  ColorGradeManager& colors = *ColorGradeManager::Instance();
  WholeRace whole;
  whole.rules.level = "track_LA_DTN_TUN_FWY_versusCityTunnelOutToFreeway";
  whole.rules.colorGradeOverride = "cgScheme_LAOvercast";
  whole.Start();
  const auto isRainSeen = [&] { return whole.race->Camera()->WeatherFx()->Rain()->IsEnabled(); };
  world::Play(1);
  const float fogInRain = ShaderValue("_FogDensity");
  EXPECT_TRUE(isRainSeen());

  const auto isInTunnel = [&] { return ShaderValue("_FogDensity") != fogInRain; };
  for (float time = 0; time < 90 && !isInTunnel(); time += 1 / 60.f) world::Frames(1, 1 / 60.);
  world::Play(2);
  ASSERT_TRUE(isInTunnel());
  EXPECT_FALSE(isRainSeen());

  colors.ApplyScheme(cgScheme_garage);  // as after a visit to the garage
  whole.race->Reset();
  world::Play(2);
  ASSERT_TRUE(whole.PlayUntil(ENGINESTATE::running, 20));
  world::Play(1);
  EXPECT_TRUE(isRainSeen());
  EXPECT_FLOAT_EQ(ShaderValue("_FogDensity"), fogInRain);
  for (const Ref<TrackPiece>& piece : whole.race->Level()->trackManager->ActiveTrackPieces())
    for (const Ref<Renderer>& road : piece->wetSurfaceLookups)
      EXPECT_TRUE(road->materials.at(0)->GetShader()->name.ends_with("_Wet")) << piece->object->name << " looks dry";
}
