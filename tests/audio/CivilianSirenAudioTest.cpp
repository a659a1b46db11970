// The sirens of police cars beside the road.
#include "engine/storage/Resources.h"
#include "game/audio/AudioManager.h"
#include "game/audio/CivilianSirenAudio.h"
#include "game/data/sheets/audio/sounds.h"
#include "game/profile/Storage.h"
#include "game/profile/UserData.h"
#include "game/profile/UserTutorialData.h"
#include "tests/World.h"
#include "tests/race/RaceBench.h"

using namespace engine;
using namespace KovraAudio;

static Row<DAudio> Siren() { return Data_Audio::sounds().CarSiren(); }

TEST(CivilianSirenAudio, SoundsWhileItsCarIsActive) {
  AudioManager::Initialize();
  auto car = SceneObject::Create("police");
  car->Add<CivilianSirenAudio>();
  world::Frames();
  EXPECT_TRUE(Siren()->IsPlaying(car));
  car->SetActive(false);
  EXPECT_FALSE(Siren()->IsPlaying(car));
  car->SetActive(true);
  EXPECT_TRUE(Siren()->IsPlaying(car));
  GameEvents::BroadcastHUDEvent({.eventType = HUD_EVENT_TYPE::lostLevel});
  EXPECT_FALSE(Siren()->IsPlaying(car));
}

TEST(CivilianSirenAudio, StartsWithTheRaceBesideTheRoad) {
  RaceBench bench;
  Storage::User().TutorialData().SetAllTutorialsAsCompleted();
  AudioManager::Initialize();
  bench.AddPlayer("skylineR34");
  bench.race->SetEngineState(ENGINESTATE::loading);
  const Ref<SceneObject> police = Resources::Load<SceneObject>("Vehicle/Parked/Police")->Copy(bench.level->object);
  police->Transform()->SetPosition({8, 0, 20});
  const Ref<SceneObject> siren = police->Get<CivilianSirenAudio>(Scope::Descendants)->object;
  world::Play(1);
  EXPECT_FALSE(Siren()->IsPlaying(siren));
  bench.race->SetEngineState(ENGINESTATE::starting);
  EXPECT_TRUE(Siren()->IsPlaying(siren));
  siren->SetActive(false);
  bench.race->SetEngineState(ENGINESTATE::lostLevel);
  siren->SetActive(true);
  EXPECT_FALSE(Siren()->IsPlaying(siren)) << "a siren that appears after the race isn't silent";
}
