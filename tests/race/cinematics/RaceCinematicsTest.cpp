// Cutscenes around a race: before the start they show the track, after the finish the player's car.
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
  // showcase: name of the cutscene that shows the track, or "None"
  void LoadWithShowcase(const char* showcase) {
    Load();
    race->Level()->trackShowCaseTemplate = showcase;
    const Ref<RunningRoutine> loading = cinematics->Load();
    ASSERT_TRUE(PlayUntil([&] { return !loading; }, 10));
  }
};

// Cars in cinematics project a soft shadow of their own.
bool HasSoftShadow(const Vehicles::Vehicle& car) { return car.object->Get<Projector>(Scope::Descendants)->IsEnabled(); }
}  // namespace

// ---- before the race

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
  const Vector3 start = PositionOf(*car);
  world::Play(3);
  EXPECT_GT(Distance(PositionOf(*car), start), 20) << "the animation doesn't drive the car";
  EXPECT_EQ(whole.race->EngineState(), raceIntro);
  EXPECT_TRUE(whole.PlayUntil(running, 5));
  EXPECT_FALSE(showcase->object->IsActive());
  EXPECT_FALSE(car->object->IsActive());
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

namespace {
struct CinematicRaceWithDialogue : Interface, CinematicRace {};
struct CinematicsOfLoadedRaces : Interface {};  // RaceLoader needs the interface
}  // namespace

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
  world::Play(12);  // without a dialogue, the race would have begun by now
  ASSERT_TRUE(conversation());
  EXPECT_EQ(race->EngineState(), raceIntro);

  constexpr Vector2 anywhere{540, 300};
  constexpr int maxTaps = 20;
  for (int taps = 0; taps < maxTaps && conversation(); ++taps) {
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
  const RaceLoader& loader = *RaceLoader::Instance();
  for (const bool isRetry : {false, true}) {
    RaceLoader::LoadRaceAndStart(race, {.ShowLoadingScreen = false, .ForceUnloadCurrentRace = true});
    ASSERT_TRUE(world::Await([&] { return loader.IsRetry() == isRetry && loader.CurrentRaceHasLoaded(); }, 60));
    EXPECT_EQ(bool(RaceCinematics::Instance()->TrackShowcaseIntro()), !isRetry);
  }
}

// ---- after the race

namespace {
// A race whose outro has just begun.
struct Outro : CinematicRace {
  bool hasStarted = false;  // the cinematics have announced the outro
  const Subscription startSubscription = cinematics->CinematicStarted.Add([this] { hasStarted = true; });

  explicit Outro(bool isVictory) {
    LoadWithShowcase("None");
    EXPECT_FALSE(cinematics->TrackShowcaseIntro());
    ColorGradeManager::Instance()->ApplyScheme(COLORGRADE_ENVIRONMENT::cgScheme_LA, {.forceUpdate = true});
    race->object->SetActive(false);  // as GameScreen does
    for (const auto& rig : SceneObject::AllInScenes<VehicleAnimationSwapper>(Inactive::Include)) WaitInTheDark(*rig);
    cinematics->PlayOutroCinematic(isVictory);
  }
  // As a scene may do until its car is there.
  static void WaitInTheDark(VehicleAnimationSwapper& rig) {
    rig.blackenCamera = rig.object->Add<MeshRenderer>();
    rig.SetBlackenOpactiy(1, Transition::Instant);
    rig.handleSound = false;
  }
  Ref<RaceFinishAnimation> Animation() const { return cinematics->ActiveOutroAnimation(); }
  Ref<Vehicles::Vehicle> Car() const { return Animation()->m_VehicleSwapper->ActiveVehicle(); }
  bool HasTyreSmoke() const {
    for (const auto& tyre : Car()->TyreFx)
      for (const auto& smoke : tyre->object->All<ParticleSystem>(Scope::Descendants))
        if (smoke->Count() > 0) return true;
    return false;
  }
};
}  // namespace

TEST(RaceCinematics, OutrosBeginWithTheRightPicture) {
  for (const bool isVictory : {true, false}) {
    engine::Reset();
    const Outro outro(isVictory);
    const VehicleAnimationSwapper& rig = *outro.Animation()->m_VehicleSwapper;
    EXPECT_EQ(rig.blackenCamera->OwnMaterial()->GetColor("_Color").a, 0) << "the picture stays black";
    EXPECT_TRUE(rig.handleSound);
    SceneObject& camera = *outro.Animation()->object->Get<Camera>(Scope::Descendants)->object;
    const Vector3 firstDirection = camera.Transform()->Forward();
    const Ref<Material> firstSky = camera.Get<Skybox>()->material;
    world::Frames();
    EXPECT_LT(Angle(firstDirection, camera.Transform()->Forward()), 5) << "another picture flashes up first";
    EXPECT_EQ(firstSky, camera.Get<Skybox>()->material) << "another sky flashes up first";
    world::Play(1);
    EXPECT_TRUE(outro.hasStarted);
  }
}

TEST(RaceCinematics, OutrosPresentTheWinnersCarWithSmokeAndASpotlight) {
  for (const bool isVictory : {true, false}) {
    SCOPED_TRACE(isVictory);
    engine::Reset();
    const Outro outro(isVictory);
    const bool hasSmoked = outro.PlayUntil([&] { return outro.HasTyreSmoke(); }, 6);
    EXPECT_EQ(hasSmoked, isVictory);
    world::Play(6);  // until the car has stopped
    EXPECT_EQ(bool(outro.Animation()->object->Get<Light>(Scope::Descendants)), isVictory);
    EXPECT_TRUE(outro.Car()->object->IsActive());
    EXPECT_TRUE(HasSoftShadow(*outro.Car()));
    EXPECT_LT(Magnitude(PositionOf(*outro.Car())), 1) << "the car isn't at the origin, in front of the camera";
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
