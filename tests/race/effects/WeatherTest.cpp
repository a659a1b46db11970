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

namespace {

// A camera in the weather of a colour scheme.
struct CameraWeather : testing::Test {
  static constexpr auto rainy = cgScheme_LAOvercast, snowy = cgScheme_SIOvercast, dry = cgScheme_LADusk;

  const RaceBench bench;
  const Ref<SceneObject> rig = SceneObject::Create("rig");
  const Ref<Camera> eye = SceneObject::Create("eye", rig)->Add<Camera>();
  Ref<CameraWeatherFx> weather;

  void Show(COLORGRADE_ENVIRONMENT scheme, Row<DQuality> graphics = Data_Common::Quality().High()) {
    if (weather) weather->object->Destroy();
    UserSettingsData::SetQualityLevel(graphics);
    bench.race->SetCGEnvironment(scheme);
    ColorGradeManager::Instance()->ApplyScheme(scheme, {.forceUpdate = true});
    weather = CameraWeatherFx::Bind(rig->Transform());
    world::Frames(3);
  }
  bool IsRaining() const { return weather->Rain()->IsEnabled() && weather->Rain()->m_Cone->object->IsActive(); }
  bool IsSnowing() const { return weather->Snow()->IsEnabled(); }
};

}  // namespace

TEST_F(CameraWeather, FollowsTheColorScheme) {
  for (const auto scheme : {rainy, snowy, dry}) {
    SCOPED_TRACE(EnumNames<COLORGRADE_ENVIRONMENT>::Of(scheme));
    Show(scheme);
    EXPECT_EQ(IsRaining(), scheme == rainy);
    EXPECT_EQ(IsSnowing(), scheme == snowy);
  }
}

TEST_F(CameraWeather, IsOnlyLeftOutWithLowGraphics) {
  auto& graphics = Data_Common::Quality();
  Show(rainy, graphics.Medium());
  EXPECT_TRUE(IsRaining());
  Show(rainy, graphics.Low());
  EXPECT_FALSE(IsRaining());
}

TEST_F(CameraWeather, RainStopsUnderARoof) {
  Show(rainy);
  weather->SetRainControllerActive(false);
  EXPECT_FALSE(IsRaining());
  weather->SetRainControllerActive(true);
  EXPECT_TRUE(IsRaining());
}

TEST_F(CameraWeather, StaysDryAfterARoof) {
  Show(dry);
  weather->SetRainControllerActive(false);
  weather->SetRainControllerActive(true);
  EXPECT_FALSE(IsRaining());
}

TEST_F(CameraWeather, DropsCoverTheWholePicture) {
  Show(rainy);
  for (const ScreenFormat format : {ScreenFormat::Portrait, ScreenFormat::Landscape}) {
    SetScreenFormat(format);
    for (const float fieldOfView : {50.f, 100.f}) {
      SCOPED_TRACE(testing::Message() << EnumNames<ScreenFormat>::Of(format) << ", field of view: " << fieldOfView);
      eye->fieldOfView = fieldOfView;
      world::Frames(2);  // adapts the box from which drops fall
      const ParticleSystem& drops = *weather->Rain()->m_ScreenParticles[0];
      const Vector3 cornerOfBox = drops.settings.volume * drops.settings.shapeScale;
      const Vector3 cornerInPicture = eye->WorldToViewport(drops.object->Transform()->TransformPoint(cornerOfBox));
      EXPECT_NEAR(cornerInPicture.x, 1, .01f);
      EXPECT_NEAR(cornerInPicture.y, 1, .01f);
    }
  }
}

// ---- whole races in the rain

static bool IsRainingOn(const WholeRace& whole) { return whole.race->Camera()->WeatherFx()->Rain()->IsEnabled(); }

TEST(WeatherOfARace, IsDryUnderground) {
  WholeRace whole({.rivals = 0});
  whole.rules.level = "track_SI_BNK_siloDropDropDrop";  // a silo, which is all below ground
  whole.rules.colorGradeOverride = "cgScheme_LAOvercast";
  whole.Start();
  EXPECT_TRUE(KovraAudio::AudioManager::isInTunnel());
  for (int second = 0; second < 25; ++second) {
    world::Play(1);
    ASSERT_FALSE(IsRainingOn(whole)) << "after " << second << " s";
  }
}

TEST(WeatherOfARace, IsResetWhenTheRaceIsRestartedInATunnel) {
  ColorGradeManager& colors = *ColorGradeManager::Instance();
  const auto fogDensity = [] { return ShaderGlobals().GetFloat("_FogDensity"); };
  constexpr float transition = 2;  // s; rain and fog adapt to a tunnel within this time
  WholeRace whole;
  whole.rules.level = "track_LA_DTN_TUN_FWY_versusCityTunnelOutToFreeway";
  whole.rules.colorGradeOverride = "cgScheme_LAOvercast";
  whole.Start();
  world::Play(1);
  const float fogInRain = fogDensity();
  EXPECT_TRUE(IsRainingOn(whole));

  ASSERT_TRUE(whole.PlayUntil([] { return KovraAudio::AudioManager::isInTunnel(); }, 90));
  world::Play(transition);
  ASSERT_NE(fogDensity(), fogInRain);
  EXPECT_FALSE(IsRainingOn(whole));

  colors.ApplyScheme(cgScheme_garage);  // the player visits the garage before the restart
  whole.race->Reset();
  world::Play(transition);
  ASSERT_TRUE(whole.PlayUntil(ENGINESTATE::running, 20));
  world::Play(1);
  EXPECT_TRUE(IsRainingOn(whole));
  EXPECT_FLOAT_EQ(fogDensity(), fogInRain);
}

TEST(WeatherOfARace, RoadsAreWetInRain) {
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
