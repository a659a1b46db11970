// Sound and weather in tunnels.
#include "game/audio/AudioManager.h"
#include "game/race/effects/CameraWeatherFx.h"
#include "game/race/effects/ColorGradeManager.h"
#include "game/race/effects/RainController.h"
#include "game/race/track/TrackManager.h"
#include "tests/World.h"
#include "tests/race/WholeRace.h"
#include "tests/race/track/SteadyDrive.h"

using namespace engine;
using namespace KovraEngine;

// Records changes of sound and rain. Each character is a state: "-T-" means outside, in a tunnel, and outside again.
struct TunnelLog {
  std::string sounds;  // T: as in a tunnel
  std::string rain;    // R: it rains
  void Add(const GameEngine& race) {
    AddChange(sounds, KovraAudio::AudioManager::isInTunnel() ? 'T' : '-');
    AddChange(rain, race.Camera()->WeatherFx()->Rain()->m_Cone->object->IsActive() ? 'R' : '-');
  }

 private:
  static void AddChange(std::string& states, char state) {
    if (states.empty() || states.back() != state) states += state;
  }
};

TEST(Tunnels, ChangeSoundAndRainOnlyWhileThePlayerIsInside) {
  KovraAudio::AudioManager::Initialize();
  SteadyDrive drive;
  ColorGradeManager::Instance()->ApplyScheme(COLORGRADE_ENVIRONMENT::cgScheme_LAOvercast, {.forceUpdate = true});  // with rain
  drive.Add(TrackManager::getFullPath("trackPiece_LA_DTN_tunnel_A"), {0, 0, 40});
  const Ref<DriftCar> rival = drive.AddRival("civic", {4, 0, 15}, {.isTarget = false});
  TunnelLog log;
  for (int i = 0; i < 120; ++i) {
    const bool isPlayerWaiting = i < 40;  // for the first 4 s, only the rival drives through the tunnel
    rival->Handling()->SetVelocity({0, 0, 60});
    drive.Go(.1f, isPlayerWaiting ? 0 : 40);
    log.Add(*drive.race);
  }
  EXPECT_EQ(log.sounds, "-T-");
  EXPECT_EQ(log.rain, "R-R");
}

// The tunnel leads through four track pieces, from the freeway to the city.
TEST(Tunnels, SoundAndDrynessContinueAcrossTrackPieces) {
  KovraAudio::AudioManager::Initialize();
  WholeRace session({.rivals = 0, .hasIntro = false});
  session.rules.level = "track_LA_FWY_TUN_DTN_versusHellsBells";
  session.rules.colorGradeOverride = "cgScheme_LAOvercast";  // with rain
  session.Start();
  TunnelLog log;
  const auto recordUntilEnd = [&] {
    log.Add(*session.race);
    return session.race->EngineState() != ENGINESTATE::running;
  };
  EXPECT_TRUE(session.PlayUntil(recordUntilEnd, /*limit=*/80));
  EXPECT_EQ(log.sounds, "-T-");
  EXPECT_EQ(log.rain, "R-R");
}
