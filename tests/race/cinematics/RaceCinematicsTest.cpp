// Cinematics around a race: the track before it, and the player's car after it.
#include "engine/particles/ParticleSystem.h"
#include "engine/render/Light.h"
#include "engine/render/Projector.h"
#include "game/data/dialogue/DSeriesDialogueSet.h"
#include "game/data/sheets/series/SeriesRaces.h"
#include "game/profile/Profile.h"
#include "game/profile/UserProgressData.h"
#include "game/race/cinematics/RaceCinematics.h"
#include "game/race/cinematics/RaceFinishAnimation.h"
#include "game/race/cinematics/VehicleAnimationSwapper.h"
#include "game/race/effects/CarEffects.h"
#include "game/race/effects/ColorGradeManager.h"
#include "game/race/modes/DTraining.h"
#include "game/race/session/RaceLoader.h"
#include "game/race/session/intros/TrackShowcaseRaceIntro.h"
#include "game/vehicle/assembly/Vehicle.h"
#include "game/vehicle/assembly/VehicleBuilder.h"
#include "tests/race/WholeRace.h"
#include "tests/toolkit/framework/Interface.h"
#include "ui/dialogue/ConversationPopup.h"
using namespace engine;
using namespace KovraEngine;
using enum ENGINESTATE;

namespace {
// A race with its cinematics.
struct Filmed : WholeRace {
  Ref<RaceCinematics> films = RaceCinematics::Instance();
  Filmed() : WholeRace({.rivals = 1}) {}
  void LoadWith(const char* showcase) {
    Load();
    race->Level()->trackShowCaseTemplate = showcase;
    const Ref<RunningRoutine> load = films->Load();
    for (int i = 0; i < 500 && load; ++i) world::Frames();
    ASSERT_FALSE(load);
  }
};
struct FilmedWithDialogue : Interface, Filmed {};

bool HasSoftShadow(const Vehicles::Vehicle& car) { return car.object->Get<Projector>(Scope::Descendants)->IsEnabled(); }
}  // namespace

TEST(RaceCinematics, ShowTheTrackAndThenTheRaceBegins) {
  Filmed filmed;
  filmed.LoadWith("LA_docks");
  const Ref<TrackShowcaseRaceIntro> showcase = filmed.films->TrackShowcaseIntro();
  ASSERT_TRUE(showcase);
  EXPECT_FALSE(showcase->object->IsActive());
  filmed.race->StartRace();
  EXPECT_TRUE(showcase->object->IsActive());
  const Ref<Vehicles::Vehicle> car = showcase->m_VehicleSwapper->ActiveVehicle();
  ASSERT_TRUE(car);
  EXPECT_TRUE(HasSoftShadow(*car));
  const Vector3 start = car->object->Transform()->Position();
  world::Play(3);
  EXPECT_GT(Distance(car->object->Transform()->Position(), start), 20);  // the animation drives it
  EXPECT_EQ(filmed.race->EngineState(), raceIntro);
  EXPECT_TRUE(filmed.PlayUntil(running, 5));
  EXPECT_FALSE(showcase->object->IsActive());
  EXPECT_FALSE(car->object->IsActive());
}

TEST_F(FilmedWithDialogue, TheRaceWaitsUntilTheDialogueIsRead) {
  for (Row<DRace> race : Data_Series::SeriesRaces().As<DRace>())
    if (const Row<DSeriesRace> told = dynamic_cast<DSeriesRace*>(race.Get());
        told->dialogueSet && told->dialogueSet->GetStartDialogue())
      Storage::User().ProgressData().currentRace = race;
  LoadWith("LA_docks");
  race->StartRace();
  const auto words = [&] { return popups->CurrentPopup().As<UI::Popups::ConversationPopup>(); };
  world::Play(12);
  ASSERT_TRUE(words());
  EXPECT_EQ(race->EngineState(), raceIntro);
  for (int i = 0; i < 20 && words(); ++i) {
    EXPECT_EQ(race->EngineState(), raceIntro);
    Tap({540, 300});
    world::Play(1);
  }
  EXPECT_FALSE(words());
  EXPECT_TRUE(PlayUntil(running, 5));
}

TEST_F(Interface, ARetryHasNoTrackShowcase) {
  const Row<DRace> race = DTraining::Training()->races.at(0);  // with a lent car
  race->gameMode = DTraining::Training();
  race->SetAsCurrentRace();
  race->trackShowcaseOverride = "LA_docks";
  Progress().eGameMode = eGameMode::Challenge;
  Progress().currentRaceServerID = "a race";
  for (const bool isAgain : {false, true}) {
    RaceLoader::LoadRaceAndStart(race, {.ShowLoadingScreen = false, .ForceUnloadCurrentRace = true});
    ASSERT_TRUE(world::Await(
        [&] { return RaceLoader::Instance()->IsRetry() == isAgain && RaceLoader::Instance()->CurrentRaceHasLoaded(); }, 60));
    EXPECT_EQ(!RaceCinematics::Instance()->TrackShowcaseIntro(), isAgain);
  }
}

TEST(RaceCinematics, EndWithThePlayersCar) {
  for (bool win : {true, false}) {
    Reset();
    Filmed filmed;
    filmed.LoadWith("None");
    EXPECT_FALSE(filmed.films->TrackShowcaseIntro());
    bool hasStarted = false;
    const Subscription startSubscription = filmed.films->CinematicStarted.Add([&] { hasStarted = true; });
    ColorGradeManager::Instance()->ApplyScheme(COLORGRADE_ENVIRONMENT::cgScheme_LA, {.forceUpdate = true});
    filmed.race->object->SetActive(false);
    filmed.films->PlayOutroCinematic(win);
    const Ref<RaceFinishAnimation> finish = filmed.films->ActiveOutroAnimation();
    ASSERT_TRUE(finish);
    const Transform& camera = *finish->object->Get<Camera>(Scope::Descendants)->object->Transform();
    const auto sky = [&] { return camera.object->Get<Skybox>()->material; };
    const Vector3 first = camera.Forward();
    const Ref<Material> firstSky = sky();
    world::Frames();
    EXPECT_LT(Angle(first, camera.Forward()), 5);  // no other picture flashes up first
    EXPECT_EQ(firstSky, sky());
    world::Play(1);
    EXPECT_TRUE(hasStarted);
    const Ref<Vehicles::Vehicle> car = finish->m_VehicleSwapper->ActiveVehicle();
    int smoke = 0;
    for (int frame = 0; frame < 250; ++frame) {
      world::Frames();
      for (const auto& tyre : car->TyreFx)
        for (const auto& puffs : tyre->object->All<ParticleSystem>(Scope::Descendants)) smoke = std::max(smoke, puffs->Count());
    }
    EXPECT_EQ(smoke > 0, win) << "only the winner's car smokes";
    EXPECT_TRUE(car->object->IsActive());
    EXPECT_TRUE(HasSoftShadow(*car));
    EXPECT_EQ(bool(finish->object->Get<Light>(Scope::Descendants)), win);  // a spotlight for the winner
    EXPECT_LT(Magnitude(car->object->Transform()->Position()), 1);         // the car has stopped in front of the camera
    filmed.films->Unload();
    EXPECT_FALSE(car);
    EXPECT_FALSE(filmed.films->ActiveOutroAnimation());
  }
}

TEST(RaceCinematics, EndInTheAreaWhereTheRaceEnded) {
  Filmed filmed;
  filmed.LoadWith("None");
  const auto isShown = [&](const std::string& biome) {
    const Ref<SceneObject> backdrop = filmed.films->object->Child("RaceFinishBackdrop_" + biome + "(Clone)");
    return backdrop && backdrop->IsActive();
  };
  filmed.race->StartRace();
  ASSERT_TRUE(filmed.PlayUntil(running, 20));
  filmed.race->SetEngineState(wonLevel);  // the road would continue to the quarry
  filmed.race->object->SetActive(false);
  filmed.films->PlayOutroCinematic(true);
  EXPECT_TRUE(isShown("LA_River"));
  EXPECT_FALSE(isShown("LA_Quarry"));
}

TEST(RaceCinematics, DoNotWaitForACarThatCantBeBuilt) {
  Filmed filmed;
  filmed.Load();
  filmed.race->Level()->trackShowCaseTemplate = "LA_docks";
  world::CapturedLog log;
  const Ref<RunningRoutine> load = filmed.films->Load();
  world::Frames();
  Vehicles::VehicleBuilder::CancelAllBuildTasks();
  for (int i = 0; i < 500 && load; ++i) world::Frames();
  EXPECT_FALSE(load);
  EXPECT_TRUE(log.Has("The player's car can't be built"));
  filmed.race->StartRace();
  EXPECT_TRUE(filmed.PlayUntil(running, 20));
}

TEST(RaceCinematics, AnUnknownShowcaseFallsBackToTheDefault) {
  Filmed filmed;
  world::CapturedLog log;
  filmed.LoadWith("Atlantis");
  EXPECT_TRUE(log.Has("Track showcase not found: TrackShowcase/TrackShowcase_Atlantis"));
  EXPECT_TRUE(filmed.films->TrackShowcaseIntro());
}

TEST(VehicleAnimationSwapper, RestoresThePlaceholdersName) {
  auto rig = world::Make<VehicleAnimationSwapper>("rig");
  rig->carTransform = SceneObject::Create("Car", rig->object)->Transform();
  auto car = world::Make<Vehicles::Vehicle>("real");
  EXPECT_FALSE(rig->ReleaseVehicle(nullptr));
  rig->ReplaceWithVehicle(car);
  EXPECT_EQ(rig->object->Child("Car"), car->object);
  EXPECT_FALSE(rig->carTransform->object->IsActive());
  EXPECT_TRUE(rig->ReleaseVehicle(nullptr));
  EXPECT_EQ(rig->object->Child("Car"), rig->carTransform->object);
  EXPECT_TRUE(rig->carTransform->object->IsActive());
  EXPECT_FALSE(car->object->Parent());
}
