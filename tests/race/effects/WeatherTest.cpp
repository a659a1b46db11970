// Rain and snow around the camera.
#include "engine/render/Camera.h"
#include "engine/render/Shader.h"
#include "game/audio/AudioManager.h"
#include "game/boot/DQuality.h"
#include "game/data/sheets/common/Quality.h"
#include "game/profile/UserSettingsData.h"
#include "game/race/effects/CameraWeatherFx.h"
#include "game/race/effects/ColorGradeManager.h"
#include "game/race/effects/RainController.h"
#include "game/race/effects/SnowController.h"
#include "game/race/track/TrackManager.h"
#include "game/race/track/TrackPiece.h"
#include "tests/World.h"
#include "tests/race/Picture.h"
#include "tests/race/RaceBench.h"
#include "tests/race/WholeRace.h"

using namespace engine;
using enum COLORGRADE_ENVIRONMENT;

static bool IsRaining(const CameraWeatherFx& weather) { return weather.Rain()->m_Cone->object->IsActive(); }

TEST(CameraWeather, FollowsTheSchemeAndTheGraphics) {
  RaceBench bench;
  ColorGradeManager& colors = *ColorGradeManager::Instance();
  bench.AddPlayer();
  const Ref<SceneObject> rig = SceneObject::Create("rig");
  SceneObject::Create("eye", rig)->Add<Camera>();
  struct Case {
    COLORGRADE_ENVIRONMENT scheme;
    Row<DQuality> quality;
    bool rains = false;
    bool snows = false;
  };
  auto& quality = Data_Common::Quality();
  const Case cases[] = {
      {.scheme = cgScheme_LAOvercast, .quality = quality.High(), .rains = true},
      {.scheme = cgScheme_SIOvercast, .quality = quality.Medium(), .snows = true},
      {.scheme = cgScheme_LADusk, .quality = quality.High()},
      {.scheme = cgScheme_LAOvercast, .quality = quality.Low()},
  };
  for (const Case& each : cases) {
    SCOPED_TRACE(EnumNames<COLORGRADE_ENVIRONMENT>::Of(each.scheme));
    UserSettingsData::SetQualityLevel(each.quality);
    bench.race->SetCGEnvironment(each.scheme);
    colors.ApplyScheme(each.scheme, {.forceUpdate = true});
    const Ref<CameraWeatherFx> weather = CameraWeatherFx::Bind(rig->Transform());
    world::Frames(3);
    EXPECT_EQ(weather->Rain()->IsEnabled(), each.rains);
    EXPECT_EQ(weather->Snow()->IsEnabled(), each.snows);
    EXPECT_EQ(IsRaining(*weather), each.rains);

    weather->SetRainControllerActive(false);  // the car drives into a tunnel, and out again
    EXPECT_FALSE(IsRaining(*weather));
    weather->SetRainControllerActive(true);
    EXPECT_EQ(IsRaining(*weather), each.rains);
    weather->object->Destroy();
  }
}

TEST(CameraWeather, DropsCoverTheWholePicture) {
  RaceBench bench;
  const Ref<SceneObject> rig = SceneObject::Create("rig");
  const Ref<Camera> eye = SceneObject::Create("eye", rig)->Add<Camera>();
  ColorGradeManager::Instance()->ApplyScheme(cgScheme_LAOvercast, {.forceUpdate = true});
  const Ref<CameraWeatherFx> weather = CameraWeatherFx::Bind(rig->Transform());
  for (const ScreenFormat format : {ScreenFormat::Portrait, ScreenFormat::Landscape}) {
    SetScreenFormat(format);
    for (float fieldOfView : {50.f, 100.f}) {
      SCOPED_TRACE(testing::Message() << EnumNames<ScreenFormat>::Of(format) << ", field of view: " << fieldOfView);
      eye->fieldOfView = fieldOfView;
      world::Frames(2);
      const ParticleSystem& drops = *weather->Rain()->m_ScreenParticles[0];
      // The box from which drops fall must be exactly as large as the picture, so its corner appears at (1, 1).
      const Vector3 corner =
          eye->WorldToViewport(drops.object->Transform()->TransformPoint(drops.settings.volume * drops.settings.shapeScale));
      EXPECT_NEAR(corner.x, 1, .01f);
      EXPECT_NEAR(corner.y, 1, .01f);
    }
  }
}

TEST(CameraWeather, DoesNotRainUnderground) {
  WholeRace whole({.rivals = 0});
  whole.rules.level = "track_SI_BNK_siloDropDropDrop";  // a silo, which is all below ground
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
  const auto fogDensity = [] { return ShaderGlobals().GetFloat("_FogDensity"); };
  world::Play(1);
  const float fogInRain = fogDensity();
  EXPECT_TRUE(isRainSeen());

  ASSERT_TRUE(whole.PlayUntil([] { return KovraAudio::AudioManager::isInTunnel(); }, 90));
  world::Play(2);
  ASSERT_NE(fogDensity(), fogInRain);
  EXPECT_FALSE(isRainSeen());

  colors.ApplyScheme(cgScheme_garage);  // a visit to the garage applies this scheme
  whole.race->Reset();
  world::Play(2);
  ASSERT_TRUE(whole.PlayUntil(ENGINESTATE::running, 20));
  world::Play(1);
  EXPECT_TRUE(isRainSeen());
  EXPECT_FLOAT_EQ(fogDensity(), fogInRain);
}

TEST(CameraWeather, RoadsAreWetInRain) {
  ColorGradeManager::Instance();  // pieces of road become wet only if the manager exists when they are built
  WholeRace whole({.rivals = 0});
  whole.rules.colorGradeOverride = "cgScheme_LAOvercast";
  whole.Start();
  int wetSurfaces = 0;
  for (const Ref<TrackPiece>& piece : whole.race->Level()->trackManager->ActiveTrackPieces())
    for (const Ref<Renderer>& road : piece->wetSurfaceLookups) {
      EXPECT_TRUE(road->materials.at(0)->GetShader()->name.ends_with("_Wet")) << piece->object->name << " looks dry";
      ++wetSurfaces;
    }
  EXPECT_GT(wetSurfaces, 0);
}
