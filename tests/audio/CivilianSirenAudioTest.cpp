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

static bool IsHeard(Ref<SceneObject> siren) { return Data_Audio::sounds().CarSiren()->IsPlaying(siren); }

// ---- without a race, as in a demo

struct SirenAlone : testing::Test {
  Ref<SceneObject> car;

  // The audio is initialised before the siren is added, and the frames at the end let the siren
  // begin before a test looks at it.
  SirenAlone() {
    AudioManager::Initialize();
    car = SceneObject::Create("police");
    car->Add<CivilianSirenAudio>();
    world::Frames();
  }
};

TEST_F(SirenAlone, SoundsWhileItsCarIsActive) {
  EXPECT_TRUE(IsHeard(car));
  car->SetActive(false);
  EXPECT_FALSE(IsHeard(car));
  car->SetActive(true);
  EXPECT_TRUE(IsHeard(car));
}

// No race exists here whose state the siren could ask, so the event alone has to silence it.
TEST_F(SirenAlone, EndsWithTheRace) {
  GameEvents::BroadcastHUDEvent({.eventType = HUD_EVENT_TYPE::lostLevel});
  EXPECT_FALSE(IsHeard(car));
}

// ---- in a race

// A police car is parked beside the road, while the race is still loading.
struct SirenInARace : testing::Test, RaceBench {
  Ref<SceneObject> siren;

  SirenInARace() {
    Storage::User().TutorialData().SetAllTutorialsAsCompleted();
    AudioManager::Initialize();
    AddPlayer("skylineR34");
    // The state is set before the police car is copied into the level, so the siren finds a race
    // that is still loading when it appears.
    race->SetEngineState(ENGINESTATE::loading);
    const Ref<SceneObject> police = Resources::Load<SceneObject>("Vehicle/Parked/Police")->Copy(level->object);
    police->Transform()->SetPosition({8, 0, 20});
    // The siren sits on a descendant of the police car. The tests need that very object, since it
    // is the one that plays the sound and is switched on and off.
    siren = police->Get<CivilianSirenAudio>(Scope::Descendants)->object;
    world::Play(1);
  }
};

TEST_F(SirenInARace, BeginsWithTheRace) {
  EXPECT_FALSE(IsHeard(siren));
  race->SetEngineState(ENGINESTATE::starting);
  EXPECT_TRUE(IsHeard(siren));
}

TEST_F(SirenInARace, IsSilentIfItAppearsAfterTheRace) {
  race->SetEngineState(ENGINESTATE::starting);
  // Switched off before the race ends, so that it can't react to the end itself. When it is
  // switched on again, it has to notice that the race is over.
  siren->SetActive(false);
  race->SetEngineState(ENGINESTATE::lostLevel);
  siren->SetActive(true);
  EXPECT_FALSE(IsHeard(siren));
}
