// Sequences that slow down the race, and show a car or a wreck from a position with a free view.
#include <gtest/gtest.h>
#include "engine/storage/Resources.h"
#include "game/race/cameras/SceneryOutline.h"
#include "tests/race/cameras/CameraBench.h"
using namespace engine;
using namespace KovraEngine;

TEST(ScriptedSequence, SlowsTimeAndMovesTheCamera) {
  CameraBench view;
  view.SetSpeed(40);
  Ref<ScriptedSequence> sequence = view.Play([&](ScriptedSequence& s) {
    s.sequenceDuration = 1;
    s.timeCurve = Curve::Constant(.25f);
    s.cameraPositionOffsetCurve = s.cameraRotationOffsetCurve = Curve::Constant(1);
    s.usePositionRelativeToCar = s.lookAtPlayer = true;
    s.cameraDeviationPositionA = {6, 3, 0};
  });
  const float z = view.Position().z;
  view.Run(.5f);
  EXPECT_LT(view.Position().z - z, 8) << "the car drives too far in slow motion";
  const Vector3 from = view.Chase().Camera()->object->Transform()->Position() - view.Position();
  EXPECT_NEAR(from.x, 6, .5f);
  EXPECT_NEAR(view.CarSeen().x, 0, .2f);
  view.Run(.7f);
  EXPECT_FALSE(view.race->CurrentScriptedSequence());
  EXPECT_EQ(Timers::GameTimeScale(), 1);
  EXPECT_FALSE(sequence->IsPlaying());
  for (const bool isMeantOnce : {false, true}) {
    sequence->runOnce = isMeantOnce;
    view.race->SetScriptedSequence(sequence);
    EXPECT_EQ(view.race->CurrentScriptedSequence() == sequence, !isMeantOnce);
    view.race->RemoveCurrentScriptedSequence();
  }
}

TEST(ScriptedSequence, MovesAroundTheCarToItsFront) {
  CameraBench view;
  view.Play([](ScriptedSequence& s) {
    s.sequenceDuration = 2;
    s.cameraPositionOffsetCurve = s.cameraRotationOffsetCurve = Curve::Lines({{0, 0}, {.5f, 1}, {1, 1}});
    s.usePositionRelativeToCar = s.goesRoundCar = s.lookAtPlayer = true;
    s.cameraDeviationPositionA = {5, 1, 5};
  });
  const auto fromCar = [&] { return view.Chase().Camera()->object->Transform()->Position() - view.Position(); };
  for (int i = 0; i < 15; ++i) {
    view.Run(.1f);
    EXPECT_GT(Magnitude(fromCar()), 6.5f) << i;
  }
  EXPECT_GT(fromCar().z, 4);
}

TEST(ScriptedSequence, MovesFurtherAroundTheCarToAvoidObstacles) {
  for (const bool isWall : {true, false}) {
    Reset();
    CameraBench view;
    view.SetSpeed(0);
    if (isWall) view.AddBox(Layers::EngineWall, {2.6f, 3, 0}, {1, 12, 80});
    else view.AddRival("gtx", {4.5f, 0, 4});
    view.Play([](ScriptedSequence& s) {
      s.sequenceDuration = 5;
      s.cameraPositionOffsetCurve = s.cameraRotationOffsetCurve = Curve::Constant(1);
      s.usePositionRelativeToCar = s.goesRoundCar = s.lookAtPlayer = true;
      s.disableCameraAntiClipping = false;
      s.cameraDeviationPositionA = {5, 1, 5};
    });
    view.Run(1);
    const Vector3 eye = view.Chase().Camera()->object->Transform()->Position(), from = eye - view.Position();
    EXPECT_GT(Magnitude(from), 6.5f) << "the camera is too near to show the whole car";
    if (isWall) EXPECT_LT(from.x, 2.1f);
    else EXPECT_GT(Distance(eye, {4.5f, 0, 4}), 2.5f);
  }
}

TEST(ScriptedSequence, KeepsTheCarInSightWhereAWallStandsInTheWay) {
  CameraBench view;
  view.SetSpeed(0);
  view.AddBox(Layers::EngineWall, {2.6f, 3, 0}, {1, 12, 40});
  view.Play([](ScriptedSequence& s) {
    s.sequenceDuration = 5;
    s.cameraPositionOffsetCurve = s.cameraRotationOffsetCurve = Curve::Constant(1);
    s.usePositionRelativeToCar = s.lookAtPlayer = true;
    s.disableCameraAntiClipping = false;
    s.cameraDeviationPositionA = {6, 1, 2};
  });
  view.Run(1);
  const Vector3 from = view.Chase().Camera()->object->Transform()->Position() - view.Position();
  EXPECT_LT(from.x, 2.1f);
  EXPECT_GT(Magnitude(from), 3) << "the camera is inside the car";
  EXPECT_NEAR(view.CarSeen().x, 0, .1f);
  EXPECT_NEAR(view.CarSeen().y, 0, .5f);
}

TEST(ScriptedSequence, ChangesSidesWhenRocksHideAWreck) {
  CameraBench view;
  view.SetSpeed(0);
  const Owned<Mesh> rocks(new Mesh);
  for (const Vector3& corner : {Vector3(-9, 0, -8), {-9, 15, -8}, {9, 15, -8}, {9, 0, -8}}) rocks->vertices.push_back({corner});
  rocks->triangles = {0, 1, 2, 0, 2, 3};
  rocks->Changed();
  SceneObject::Create("rocks")->Add<SceneryOutline>()->mesh = rocks.get();
  view.PlayWreck({0, 4, -15});
  const auto isHidden = [&] { return SceneryOutline::Hides(PositionOf(*view.Chase().Camera()), view.Position() + Vector3Up); };
  view.Run(.1f);
  EXPECT_TRUE(isHidden());
  view.Run(.9f);
  EXPECT_FALSE(isHidden());
  EXPECT_NEAR(view.CarSeen().x, 0, .2f);
}

TEST(ScriptedSequence, ChangesSidesWhenAParkedVanHidesAWreck) {
  CameraBench view;
  view.SetSpeed(0);
  const Ref<SceneObject> van = Resources::Load<SceneObject>("Vehicle/Parked/Van")->Copy();
  van->Transform()->SetPosition(view.Position() - Vector3(0, 0, 9));
  view.PlayWreck({0, 2, -15});
  const auto isHidden = [&] {
    return bool(Physics::Linecast(PositionOf(*view.Chase().Camera()), view.Position() + Vector3Up, LayerMasks::EngineCivilian));
  };
  view.Run(.1f);
  EXPECT_TRUE(isHidden());
  view.Run(.9f);
  EXPECT_FALSE(isHidden());
}

TEST(ScriptedSequence, IgnoresADoorInFrontOfAWreck) {
  CameraBench view;
  view.SetSpeed(0);
  const Ref<SceneObject> door = SceneObject::Create("door");
  door->Transform()->SetPosition(view.Position() + Vector3(0, 1.5f, -4));
  door->Add<BoxCollider>()->SetSize({3, 3, .1f});
  door->Add<RigidBody>()->SetKinematic(true);
  view.PlayWreck({0, 4, -15});
  view.Run(1);
  EXPECT_LT(view.Chase().Camera()->object->Transform()->Position().z, view.Position().z - 10);
}

TEST(ScriptedSequence, KeepsItsDistanceFromAWreckAtTheRoadside) {
  CameraBench view(400, {6, 0, 50});
  view.SetSpeed(0);
  view.PlayWreck({13, 6, 1});
  view.Run(1);
  EXPECT_GT(Magnitude((view.Chase().Camera()->object->Transform()->Position() - view.Position()) * Vector3(1, 0, 1)), 9);
}

TEST(ScriptedSequence, ShowsAWreckTogetherWithThePlayersCar) {
  CameraBench view;
  view.SetSpeed(0);
  const Ref<DriftCar> other = view.AddRival("gtx", {0, 0, -30});
  other->Handling()->SetEnabled(false);
  const Ref<Transform> wreck = SceneObject::Create("wreck")->Transform();
  wreck->SetPosition({30, 0, 5});
  view.Play([&](ScriptedSequence& s) {
    s.sequenceDuration = 5;
    s.cameraPositionOffsetCurve = s.cameraRotationOffsetCurve = s.customLookAtCurve = Curve::Constant(1);
    s.usePositionRelativeToCar = s.keepsCarInPicture = true;
    s.cameraDeviationPositionA = {0, 1, -10};
    s.customLookTarget = wreck;
  });
  view.Run(.1f);
  EXPECT_NEAR(view.CarSeen().x, -.7f, .25f);

  const float height = view.CarSeen().y;
  for (int i = 0; i < 20; ++i) {  // the other car tumbles past below the camera, which rises
    other->object->Transform()->SetPosition(view.Position() + Vector3(0, 0, -10));
    view.Run(1 / 60.f);
  }
  EXPECT_GT(PositionOf(*view.Chase().Camera()).y, 1.8f);
  EXPECT_NEAR(view.CarSeen().y, height, .05f);
}

TEST(ScriptedSequence, KeepsClearOfTheCarThatRammedAWreck) {
  SetScreenFormat(false);
  CameraBench view(600);
  const Ref<DriftCar> wreck = view.AddRival("gtx", {5.5f, 0, 52}), other = view.AddRival("gtx", {3, 0, 50});
  for (const auto& car : {wreck, other}) car->Handling()->SetEnabled(false);
  constexpr float faster = 25;  // m/s
  other->object->Get<RigidBody>()->SetVelocity({0, 0, faster});
  view.Play([&](ScriptedSequence& s) {
    s.sequenceDuration = 1;
    s.cameraPositionOffsetCurve = s.cameraRotationOffsetCurve = s.customLookAtCurve = Curve::Constant(1);
    s.isBesideTarget = true;
    s.disableCameraAntiClipping = false;
    s.cameraDeviationPositionA = s.cameraDeviationPositionB = {-2.4f, .8f, 7.4f};
    s.customLookTarget = wreck->object->Transform();
  });
  float nearest = Infinity;
  for (int i = 0; i < 27; ++i) {
    other->object->Transform()->SetPosition({3, 0, 50 + faster * float(i) / 60});
    view.Run(1 / 60.f);
    nearest = std::min(nearest, Distance(PositionOf(*view.Chase().Camera()), PositionOf(*other)));
  }
  EXPECT_GT(nearest, 3.5f) << "m from the car's centre: the car fills the picture";
}

TEST(ScriptedSequence, RisesOverPassingCars) {
  CameraBench view;
  const Ref<DriftCar> other = view.AddRival("gtx", {0, 0, -30});
  other->Handling()->SetEnabled(false);
  const auto shot = [](ScriptedSequence& s) {
    s.sequenceDuration = 5;
    s.cameraPositionOffsetCurve = s.cameraRotationOffsetCurve = Curve::Constant(1);
    s.usePositionRelativeToCar = s.lookAtPlayer = true;
    s.cameraDeviationPositionA = {0, 1, -12};
  };
  view.Play(shot);
  const Transform& camera = *view.Chase().Camera()->object->Transform();
  view.Run(.1f);
  float height = camera.Position().y, nearest = Infinity;
  for (float z = -24; z < 0; z += .1f) {  // like a wreck in slow motion
    other->object->Transform()->SetPosition({0, 0, z});
    view.Run(1 / 60.f);
    EXPECT_LT(std::abs(camera.Position().y - height), .2f);
    height = camera.Position().y;
    nearest = std::min(nearest, Distance(camera.Position(), {0, .7f, z}));
  }
  EXPECT_GT(nearest, 1.2f);
  EXPECT_NEAR(height, 1, .3f) << "the camera isn't back at its height";

  const auto isOver = [&] {
    other->object->Transform()->SetPosition(view.Position() + Vector3(0, 0, -12));
    return !view.race->CurrentScriptedSequence();
  };
  EXPECT_LT(view.RunUntil(isOver), 2);
  other->object->Transform()->SetPosition({0, 0, -100});
  view.Run(1 / 60.f);
  view.Play(shot);
  view.Run(1 / 60.f);
  EXPECT_NEAR(camera.Position().y, 1, .3f) << "the next shot starts from the position of the last one";
}

TEST(ScriptedSequence, HoldsAtItsWaitPointUntilItsConditionIsMet) {
  CameraBench view;
  view.SetSpeed(40);
  Ref<ScriptedSequence> sequence = view.Play([](ScriptedSequence& s) {
    s.sequenceDuration = 2;
    s.waitPoint = .25f;
    s.waitFlag = SEQUENCE_WAIT_FLAG::tutorial_turn;
  });
  view.Run(1);
  EXPECT_FLOAT_EQ(sequence->CurrentTime(), .5f);
  view.Hands().Steer(.3f);
  view.Run(.5f);
  EXPECT_GT(sequence->CurrentTime(), .9f);
  view.Hands().Steer(0);  // the sequence continues once its condition was met
  view.Run(1.2f);
  EXPECT_FALSE(sequence->IsPlaying());
}
