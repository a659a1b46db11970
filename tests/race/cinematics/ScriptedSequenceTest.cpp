// Sequences that slow down the race, and show a car or a wreck from a position with a free view.
#include <gtest/gtest.h>
#include "engine/storage/Resources.h"
#include "game/race/cameras/SceneryOutline.h"
#include "tests/race/cameras/CameraBench.h"
using namespace engine;
using namespace KovraEngine;

TEST(ScriptedSequence, SlowsTimeUntilItEnds) {
  CameraBench view;
  view.SetSpeed(40);
  const Ref<ScriptedSequence> sequence = view.Show([](ScriptedSequence& s) {
    s.sequenceDuration = 1;
    s.timeCurve = Curve::Constant(.25f);
  });
  const float z = view.Position().z;
  view.Run(.5f);
  EXPECT_LT(view.Position().z - z, 8) << "the car drives too far in slow motion";
  view.Run(.7f);
  EXPECT_FALSE(view.race->CurrentScriptedSequence());
  EXPECT_EQ(Timers::GameTimeScale(), 1);
  EXPECT_FALSE(sequence->IsPlaying());
}

TEST(ScriptedSequence, MovesTheCameraRelativeToTheCar) {
  CameraBench view;
  view.SetSpeed(40);
  view.Show({.from = {6, 3, 0}});
  view.Run(.5f);
  EXPECT_NEAR(view.Eye().x - view.Position().x, 6, .5f);
  EXPECT_NEAR(view.CarInPicture().x, 0, .2f);
}

TEST(ScriptedSequence, CanBeLimitedToOneShowing) {
  CameraBench view;
  const Ref<ScriptedSequence> sequence = view.Show({.from = {6, 3, 0}, .duration = .1f});
  view.Run(.2f);
  ASSERT_FALSE(view.race->CurrentScriptedSequence());
  view.race->SetScriptedSequence(sequence);
  EXPECT_EQ(view.race->CurrentScriptedSequence(), sequence);
  view.race->RemoveCurrentScriptedSequence();
  sequence->runOnce = true;
  view.race->SetScriptedSequence(sequence);
  EXPECT_FALSE(view.race->CurrentScriptedSequence());
}

TEST(ScriptedSequence, MovesAroundTheCarToItsFront) {
  CameraBench view;
  view.Show([](ScriptedSequence& s) {
    s.sequenceDuration = 2;  // s; the camera moves during the first half
    s.cameraPositionOffsetCurve = s.cameraRotationOffsetCurve = Curve::Lines({{0, 0}, {.5f, 1}, {1, 1}});
    s.usePositionRelativeToCar = s.lookAtPlayer = true;
    s.cameraPlacement = ScriptedSequence::CameraPlacement::AroundCar;
    s.cameraDeviationPositionA = {5, 1, 5};
  });
  const auto fromCar = [&] { return view.Eye() - view.Position(); };
  for (int i = 0; i < 15; ++i) {
    view.Run(.1f);
    EXPECT_GT(Magnitude(fromCar()), 6.5f) << i;  // about the distance of its final position, 7.1 m
  }
  EXPECT_GT(fromCar().z, 4);
}

TEST(ScriptedSequence, MovesFurtherAroundTheCarToAvoidAWall) {
  CameraBench view;
  view.SetSpeed(0);
  constexpr float wallX = 2.1f;  // m; its near side
  view.AddBox(Layers::EngineWall, {wallX + .5f, 3, 0}, {1, 12, 80});
  view.Show({.from = {5, 1, 5}, .goesRoundCar = true, .avoidsObstacles = true});
  view.Run(1);
  EXPECT_LT(view.Eye().x - view.Position().x, wallX);
  EXPECT_GT(Distance(view.Eye(), view.Position()), 6.5f) << "the camera is too near to show the whole car";
}

TEST(ScriptedSequence, MovesFurtherAroundTheCarToAvoidAnotherCar) {
  CameraBench view;
  view.SetSpeed(0);
  const Vector3 other(4.5f, 0, 4);
  view.AddRival("gtx", other);
  view.Show({.from = {5, 1, 5}, .goesRoundCar = true, .avoidsObstacles = true});
  view.Run(1);
  EXPECT_GT(Distance(view.Eye(), other), 2.5f);
  EXPECT_GT(Distance(view.Eye(), view.Position()), 6.5f) << "the camera is too near to show the whole car";
}

TEST(ScriptedSequence, KeepsTheCarInSightWhereAWallStandsInTheWay) {
  CameraBench view;
  view.SetSpeed(0);
  constexpr float wallX = 2.1f;  // m; its near side
  view.AddBox(Layers::EngineWall, {wallX + .5f, 3, 0}, {1, 12, 40});
  view.Show({.from = {6, 1, 2}, .avoidsObstacles = true});
  view.Run(1);
  EXPECT_LT(view.Eye().x - view.Position().x, wallX);
  EXPECT_GT(Distance(view.Eye(), view.Position()), 3) << "the camera is inside the car";
  EXPECT_NEAR(view.CarInPicture().x, 0, .1f);
  EXPECT_NEAR(view.CarInPicture().y, 0, .5f);
}

// The search for another position begins after the wreck was hidden for half a second.
static constexpr float timeToChangeSides = .9f;  // s

TEST(ScriptedSequence, ChangesSidesWhenRocksHideAWreck) {
  CameraBench view;
  view.SetSpeed(0);
  const Owned<Mesh> rocks(new Mesh);  // a wall of rocks behind the car
  for (const Vector3& corner : {Vector3(-9, 0, -8), {-9, 15, -8}, {9, 15, -8}, {9, 0, -8}}) rocks->vertices.push_back({corner});
  rocks->triangles = {0, 1, 2, 0, 2, 3};
  rocks->Changed();
  SceneObject::Create("rocks")->Add<SceneryOutline>()->mesh = rocks.get();
  view.ShowWreck({0, 4, -15});
  const auto isHidden = [&] { return SceneryOutline::Hides(view.Eye(), view.Position() + Vector3Up); };
  view.Run(.1f);
  EXPECT_TRUE(isHidden());
  view.Run(timeToChangeSides);
  EXPECT_FALSE(isHidden());
  EXPECT_NEAR(view.CarInPicture().x, 0, .2f);
}

TEST(ScriptedSequence, ChangesSidesWhenAParkedVanHidesAWreck) {
  CameraBench view;
  view.SetSpeed(0);
  const Ref<SceneObject> van = Resources::Load<SceneObject>("Vehicle/Parked/Van")->Copy();
  van->Transform()->SetPosition(view.Position() - Vector3(0, 0, 9));
  view.ShowWreck({0, 2, -15});
  const auto isHidden = [&] {
    return bool(Physics::Linecast(view.Eye(), view.Position() + Vector3Up, LayerMasks::EngineCivilian));
  };
  view.Run(.1f);
  EXPECT_TRUE(isHidden());
  view.Run(timeToChangeSides);
  EXPECT_FALSE(isHidden());
}

TEST(ScriptedSequence, IgnoresADoorInFrontOfAWreck) {
  CameraBench view;
  view.SetSpeed(0);
  const Ref<SceneObject> door = SceneObject::Create("door");
  door->Transform()->SetPosition(view.Position() + Vector3(0, 1.5f, -4));
  door->Add<BoxCollider>()->SetSize({3, 3, .1f});
  door->Add<RigidBody>()->SetKinematic(true);
  view.ShowWreck({0, 4, -15});
  view.Run(timeToChangeSides);
  EXPECT_LT(view.Eye().z, view.Position().z - 10);
}

TEST(ScriptedSequence, KeepsItsDistanceFromAWreckAtTheRoadside) {
  CameraBench view({.roadLength = 400, .carPosition = {6, 0, 50}});
  view.SetSpeed(0);
  view.ShowWreck({13, 6, 1});
  view.Run(1);
  const Vector3 offset = view.Eye() - view.Position();
  EXPECT_GT(std::hypot(offset.x, offset.z), 9);
}

// Shows a wreck to the right of the player's car together with that car.
static void ShowWreckBesideCar(CameraBench& view) {
  view.SetSpeed(0);
  const Ref<Transform> wreck = SceneObject::Create("wreck")->Transform();
  wreck->SetPosition({30, 0, 5});
  view.Show({.from = {0, 1, -10}, .target = wreck})->keepsCarInPicture = true;
  view.Run(.1f);
}

TEST(ScriptedSequence, ShowsAWreckTogetherWithThePlayersCar) {
  CameraBench view;
  ShowWreckBesideCar(view);
  EXPECT_NEAR(view.CarInPicture().x, -.7f, .25f);
}

TEST(ScriptedSequence, KeepsThePlayersCarInPlaceWhileTheCameraRises) {
  CameraBench view;
  const Ref<DriftCar> other = view.AddRival("gtx", {0, 0, -30});
  other->Handling()->SetEnabled(false);
  ShowWreckBesideCar(view);
  const float height = view.CarInPicture().y;
  for (int i = 0; i < 20; ++i) {  // another car tumbles past below the camera
    other->object->Transform()->SetPosition(view.Position() + Vector3(0, 0, -10));
    view.Run(1 / 60.f);
  }
  EXPECT_GT(view.Eye().y, 1.8f);
  EXPECT_NEAR(view.CarInPicture().y, height, .05f);
}

// The camera is ahead of the wreck, in the path of the car that rammed it.
TEST(ScriptedSequence, KeepsClearOfTheCarThatRammedAWreck) {
  SetScreenFormat(ScreenFormat::Landscape);
  CameraBench view({.roadLength = 600});
  const Ref<DriftCar> wreck = view.AddRival("gtx", {5.5f, 0, 52});
  const Ref<DriftCar> other = view.AddRival("gtx", {3, 0, 50});
  for (const auto& car : {wreck, other}) car->Handling()->SetEnabled(false);
  constexpr float speed = 25;  // m/s
  other->object->Get<RigidBody>()->SetVelocity({0, 0, speed});
  view.Show([&](ScriptedSequence& s) {
    s.sequenceDuration = 1;
    s.cameraPositionOffsetCurve = s.cameraRotationOffsetCurve = s.customLookAtCurve = Curve::Constant(1);
    s.cameraPlacement = ScriptedSequence::CameraPlacement::BesideTarget;
    s.disableCameraAntiClipping = false;
    s.cameraDeviationPositionA = s.cameraDeviationPositionB = {-2.4f, .8f, 7.4f};
    s.customLookTarget = wreck->object->Transform();
  });
  constexpr int frames = 27;  // until the other car has passed
  float nearest = Infinity;
  for (int i = 0; i < frames; ++i) {
    other->object->Transform()->SetPosition({3, 0, 50 + speed * float(i) / 60});
    view.Run(1 / 60.f);
    nearest = std::min(nearest, Distance(view.Eye(), PositionOf(*other)));
  }
  EXPECT_GT(nearest, 3.5f) << "m from the car's centre: the car fills the picture";
}

static constexpr Vector3 lowShot{0, 1, -12};  // behind the player's car

TEST(ScriptedSequence, RisesSmoothlyOverPassingCars) {
  CameraBench view;
  const Ref<DriftCar> other = view.AddRival("gtx", {0, 0, -30});
  other->Handling()->SetEnabled(false);
  view.Show({.from = lowShot});
  view.Run(.1f);
  float height = view.Eye().y;
  float nearest = Infinity;               // smallest distance in m between the camera and the middle of the other car
  for (float z = -24; z < 0; z += .1f) {  // like a wreck in slow motion
    other->object->Transform()->SetPosition({0, 0, z});
    view.Run(1 / 60.f);
    EXPECT_LT(std::abs(view.Eye().y - height), .2f);
    height = view.Eye().y;
    nearest = std::min(nearest, Distance(view.Eye(), {0, .7f, z}));
  }
  EXPECT_GT(nearest, 1.2f);
  EXPECT_NEAR(height, lowShot.y, .3f) << "the camera isn't back at its height";
}

TEST(ScriptedSequence, DoesNotStartAtTheHeightOfTheLastOne) {
  CameraBench view;
  const Ref<DriftCar> other = view.AddRival("gtx", {0, 0, -30});
  other->Handling()->SetEnabled(false);
  view.Show({.from = lowShot, .duration = 1});
  const auto isOver = [&] {  // keeps the other car below the camera until the sequence ends
    other->object->Transform()->SetPosition(view.Position() + Vector3(0, 0, lowShot.z));
    return !view.race->CurrentScriptedSequence();
  };
  EXPECT_LT(view.RunUntil(isOver), 2);
  other->object->Transform()->SetPosition({0, 0, -100});
  view.Run(1 / 60.f);
  view.Show({.from = lowShot});
  view.Run(1 / 60.f);
  EXPECT_NEAR(view.Eye().y, lowShot.y, .3f);
}

TEST(ScriptedSequence, HoldsAtItsWaitPointUntilItsConditionIsMet) {
  CameraBench view;
  view.SetSpeed(40);
  Ref<ScriptedSequence> sequence = view.Show([](ScriptedSequence& s) {
    s.sequenceDuration = 2;
    s.waitPoint = .25f;
    s.waitFlag = SEQUENCE_WAIT_FLAG::tutorial_turn;
  });
  view.Run(1);
  EXPECT_FLOAT_EQ(sequence->CurrentTime(), .5f);
  view.Controls().Steer(.3f);
  view.Run(.5f);
  EXPECT_GT(sequence->CurrentTime(), .9f);
  view.Controls().Steer(0);  // the sequence continues once its condition was met
  view.Run(1.2f);
  EXPECT_FALSE(sequence->IsPlaying());
}
