// Films around a race: before the start they show the track, after the finish the player's car.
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
struct CinematicRace : WholeRace {
  Ref<RaceCinematics> cinematics = RaceCinematics::Instance();
  CinematicRace() : WholeRace({.rivals = 1}) {}
  void LoadWithShowcase(const char* showcase) {
    Load();
    race->Level()->trackShowCaseTemplate = showcase;
    const Ref<RunningRoutine> loading = cinematics->Load();
    ASSERT_TRUE(PlayUntil([&] { return !loading; }, 10));
  }
};
struct CinematicRaceWithDialogue : Interface, CinematicRace {};
struct CinematicsOfLoadedRaces : Interface {};  // RaceLoader needs the interface

// Cars in cinematics project a soft shadow of their own.
bool HasSoftShadow(const Vehicles::Vehicle& car) { return car.object->Get<Projector>(Scope::Descendants)->IsEnabled(); }
}  // namespace

TEST(RaceCinematics, ShowTheTrackAndThenTheRaceBegins) {
  CinematicRace whole;
  whole.LoadWithShowcase("LA_docks");
  const Ref<TrackShowcaseRaceIntro> showcase = whole.cinematics->TrackShowcaseIntro();
  ASSERT_TRUE(showcase);
  EXPECT_FALSE(showcase->object->IsActive());
  whole.race->StartRace();
  EXPECT_TRUE(showcase->object->IsActive());
  const Ref<Vehicles::Vehicle> car = showcase->m_VehicleSwapper->ActiveVehicle();
  ASSERT_TRUE(car);
  EXPECT_TRUE(HasSoftShadow(*car));
  const Vector3 start = car->object->Transform()->Position();
  world::Play(3);
  EXPECT_GT(Distance(car->object->Transform()->Position(), start), 20);  // the animation drives it
  EXPECT_EQ(whole.race->EngineState(), raceIntro);
  EXPECT_TRUE(whole.PlayUntil(running, 5));
  EXPECT_FALSE(showcase->object->IsActive());
  EXPECT_FALSE(car->object->IsActive());
}

static Row<DRace> FindRaceWithDialogue() {
  for (const Row<DRace> race : Data_Series::SeriesRaces().As<DRace>()) {
    const Row<DSeriesRace> seriesRace = dynamic_cast<DSeriesRace*>(race.Get());
    if (seriesRace->dialogueSet && seriesRace->dialogueSet->GetStartDialogue()) return race;
  }
  throw std::logic_error("no race has a dialogue at its start");
}

TEST_F(CinematicRaceWithDialogue, TheRaceWaitsUntilTheDialogueIsRead) {
  Storage::User().ProgressData().currentRace = FindRaceWithDialogue();
  LoadWithShowcase("LA_docks");
  race->StartRace();
  const auto conversation = [&] { return popups->CurrentPopup().As<UI::Popups::ConversationPopup>(); };
  world::Play(12);
  ASSERT_TRUE(conversation());
  EXPECT_EQ(race->EngineState(), raceIntro);
  constexpr Vector2 anywhere{540, 300};
  for (int i = 0; i < 20 && conversation(); ++i) {
    EXPECT_EQ(race->EngineState(), raceIntro);
    Tap(anywhere);
    world::Play(1);
  }
  EXPECT_FALSE(conversation());
  EXPECT_TRUE(PlayUntil(running, 5));
}

TEST_F(CinematicsOfLoadedRaces, ARetryHasNoTrackShowcase) {
  const Row<DRace> race = DTraining::Training()->races.at(0);  // lends a car, since this player has none
  race->gameMode = DTraining::Training();
  race->SetAsCurrentRace();
  race->trackShowcaseOverride = "LA_docks";
  Progress().eGameMode = eGameMode::Challenge;  // training races never show the track
  Progress().currentRaceServerID = "a race";    // the server knows the race already
  for (const bool isAgain : {false, true}) {
    RaceLoader::LoadRaceAndStart(race, {.ShowLoadingScreen = false, .ForceUnloadCurrentRace = true});
    ASSERT_TRUE(world::Await(
        [&] { return RaceLoader::Instance()->IsRetry() == isAgain && RaceLoader::Instance()->CurrentRaceHasLoaded(); }, 60));
    EXPECT_EQ(!RaceCinematics::Instance()->TrackShowcaseIntro(), isAgain);
  }
}

namespace {
// A race whose outro has just begun.
struct Outro : CinematicRace {
  bool hasStarted = false;
  const Subscription startSubscription = cinematics->CinematicStarted.Add([this] { hasStarted = true; });

  explicit Outro(bool isVictory) {
    LoadWithShowcase("None");
    EXPECT_FALSE(cinematics->TrackShowcaseIntro());
    ColorGradeManager::Instance()->ApplyScheme(COLORGRADE_ENVIRONMENT::cgScheme_LA, {.forceUpdate = true});
    race->object->SetActive(false);  // as the screen of the race does
    cinematics->PlayOutroCinematic(isVictory);
  }
  Ref<RaceFinishAnimation> Animation() const { return cinematics->ActiveOutroAnimation(); }
  Ref<Vehicles::Vehicle> Car() const { return Animation()->m_VehicleSwapper->ActiveVehicle(); }
  int CountSmoke() const {
    int count = 0;
    for (const auto& tyre : Car()->TyreFx)
      for (const auto& smoke : tyre->object->All<ParticleSystem>(Scope::Descendants)) count += smoke->Count();
    return count;
  }
};
}  // namespace

TEST(RaceCinematics, OutrosBeginWithTheRightPicture) {
  for (const bool isVictory : {true, false}) {
    engine::Reset();
    const Outro outro(isVictory);
    const Transform& camera = *outro.Animation()->object->Get<Camera>(Scope::Descendants)->object->Transform();
    const auto sky = [&] { return camera.object->Get<Skybox>()->material; };
    const Vector3 firstForward = camera.Forward();
    const Ref<Material> firstSky = sky();
    world::Frames();
    EXPECT_LT(Angle(firstForward, camera.Forward()), 5) << "another picture flashes up first";
    EXPECT_EQ(firstSky, sky());
    world::Play(1);
    EXPECT_TRUE(outro.hasStarted);
  }
}

TEST(RaceCinematics, OutrosPresentTheWinnersCarWithSmokeAndASpotlight) {
  for (const bool isVictory : {true, false}) {
    SCOPED_TRACE(isVictory);
    engine::Reset();
    const Outro outro(isVictory);
    bool hasSmoked = false;
    for (int frame = 0; frame < 300; ++frame) {
      world::Frames();
      hasSmoked |= outro.CountSmoke() > 0;
    }
    EXPECT_EQ(hasSmoked, isVictory);
    EXPECT_EQ(bool(outro.Animation()->object->Get<Light>(Scope::Descendants)), isVictory);
    EXPECT_TRUE(outro.Car()->object->IsActive());
    EXPECT_TRUE(HasSoftShadow(*outro.Car()));
    EXPECT_LT(Magnitude(outro.Car()->object->Transform()->Position()), 1) << "the car hasn't stopped in front of the camera";
  }
}

TEST(RaceCinematics, OutrosAreUnloadedWithTheirCar) {
  const Outro outro(/*isVictory=*/true);
  const Ref<Vehicles::Vehicle> car = outro.Car();
  world::Play(1);
  outro.cinematics->Unload();
  EXPECT_FALSE(car);
  EXPECT_FALSE(outro.Animation());
}

TEST(RaceCinematics, EndInTheAreaWhereTheRaceEnded) {
  CinematicRace whole;
  whole.LoadWithShowcase("None");
  const auto isShown = [&](const std::string& biome) {
    const Ref<SceneObject> backdrop = whole.cinematics->object->Child("RaceFinishBackdrop_" + biome + "(Clone)");
    return backdrop && backdrop->IsActive();
  };
  whole.race->StartRace();
  ASSERT_TRUE(whole.PlayUntil(running, 20));
  whole.race->SetEngineState(wonLevel);
  whole.race->object->SetActive(false);
  whole.cinematics->PlayOutroCinematic(true);
  EXPECT_TRUE(isShown("LA_River"));
  EXPECT_FALSE(isShown("LA_Quarry"));  // the road ends in the quarry, but the race was won before
}

TEST(RaceCinematics, DoNotWaitForACarThatCantBeBuilt) {
  CinematicRace whole;
  whole.Load();
  whole.race->Level()->trackShowCaseTemplate = "LA_docks";
  world::CapturedLog log;
  const Ref<RunningRoutine> loading = whole.cinematics->Load();
  world::Frames();
  Vehicles::VehicleBuilder::CancelAllBuildTasks();
  EXPECT_TRUE(whole.PlayUntil([&] { return !loading; }, 10));
  EXPECT_TRUE(log.Has("The player's car can't be built"));
  whole.race->StartRace();
  EXPECT_TRUE(whole.PlayUntil(running, 20));
}

TEST(RaceCinematics, AnUnknownShowcaseFallsBackToTheDefault) {
  CinematicRace whole;
  world::CapturedLog log;
  whole.LoadWithShowcase("Atlantis");
  EXPECT_TRUE(log.Has("Track showcase not found: TrackShowcase/TrackShowcase_Atlantis"));
  EXPECT_TRUE(whole.cinematics->TrackShowcaseIntro());
}

TEST(VehicleAnimationSwapper, ReplacesThePlaceholderAndRestoresIt) {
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
