// The hall in which the drivers of a versus race are introduced.
#include "game/data/sheets/cars/car.h"
#include "game/meta/missions/MissionData.h"
#include "game/profile/UserData.h"
#include "game/profile/UserProgressData.h"
#include "game/profile/UserTutorialData.h"
#include "game/vehicle/assembly/Vehicle.h"
#include "tests/ServerAnswers.h"
#include "tests/toolkit/framework/Interface.h"
#include "tests/ui/ScreenSnapshot.h"
#include "tests/ui/versus/VersusChange.h"
#include "ui/home/HomeRaceModule.h"
#include "ui/versus/VersusEnvironmentManager.h"

using namespace engine;

TEST_F(VersusChange, AllRivalsStayInThePictureAfterARotation) {
  Storage::User().ProgressData().currentGameMode = versus;
  const auto tab = Create<HomeRaceModule>("home/HomeRaceModule");
  tab->VersusModule()->SetVisible(true, Transition::Instant);
  world::Play(5);
  const auto hall = tab->VersusModule()->object->Get<VersusEnvironmentManager>(Scope::Descendants);
  const float before = hall->GetHeightBelow(1);
  for (const auto& [width, height, expectedHeight] : {std::tuple(1920, 1080, .25f), {1080, 1920, .7f}}) {
    Screen::SetDeviceSize(width, height);
    world::Play(.5);
    EXPECT_NEAR(hall->GetHeightBelow(1), expectedHeight, .1f) << width;
  }
  EXPECT_NEAR(hall->GetHeightBelow(1), before, .01f);
}

TEST_F(VersusChange, ACancelledBuildLeavesNoCarBehind) {
  using KovraEngine::Vehicles::Vehicle;
  Storage::User().ProgressData().currentGameMode = versus;
  const auto tab = Create<HomeRaceModule>("home/HomeRaceModule");
  tab->VersusModule()->SetVisible(true, Transition::Instant);
  world::Play(1);
  const auto hall = tab->VersusModule()->object->Get<VersusEnvironmentManager>(Scope::Descendants);
  const size_t before = SceneObject::AllInScenes<Vehicle>(engine::Inactive::Include).size();
  for (const int frames : {1, 3, 6}) {
    hall->StartRoutine(hall->BindVehicleAsync(1, Data_Cars::car().civic()->GetDefaultSerializedDescriptor()));
    world::Frames(frames);
    hall->DestroyVehicles();
    world::Play(2);
    EXPECT_EQ(SceneObject::AllInScenes<Vehicle>(engine::Inactive::Include).size(), before) << frames;
  }
}

// Without opponents, the back key returns to the races, except in the first tutorials, which wait for the race.
TEST_F(VersusChange, TheSearchForOpponentsCanBeCancelled) {
  Storage::User().ProgressData().currentGameMode = versus;
  const auto tab = Create<HomeRaceModule>("home/HomeRaceModule");
  for (const bool isLesson : {true, false}) {
    if (!isLesson) Storage::User().TutorialData().ForceSetAllTutorialProgressComplete();
    Shared<MissionData>& mission = Storage::User().ProgressData().currentMission;
    mission = MakeShared<MissionData>(1, DMission::GetMission("VersusMission_01"), 1, 0.f);
    tab->VersusModule()->SetVisible(true, Transition::Instant);
    world::Play(1);
    EXPECT_TRUE(tab->IsFindingOpponents());
    tab->HandleBackButton();
    world::Play(1);
    EXPECT_EQ(tab->IsFindingOpponents(), isLesson);
    EXPECT_EQ(bool(mission), isLesson) << "cancelling also cancels the mission";
    tab->VersusModule()->SetVisible(false, Transition::Instant);
  }
}
