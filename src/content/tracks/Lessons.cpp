// The lessons of the training levels: their contents, their places, and how the race pauses during a lesson.
#include "content/tracks/Lessons.h"
#include "content/cars/ModelPieces.h"
#include "content/effects/Effects.h"
#include "content/race/RaceNumbers.h"
#include "content/tracks/MeshBuilder.h"
#include "content/tracks/TankerEnd.h"
#include "core/Layers.h"
#include "engine/physics/Collider.h"
#include "engine/physics/RigidBody.h"
#include "game/race/cinematics/ScriptedSequence.h"
#include "game/race/session/tutorials/PlaceOnDrivingLine.h"
#include "game/race/session/tutorials/TutorialInGameHints.h"
#include "game/race/session/tutorials/TutorialSteeringWaypoint.h"
#include "game/race/session/tutorials/TutorialSystem.h"
#include "game/race/session/tutorials/TutorialTankerTakedown.h"
#include "game/race/setpieces/PhysicsSetPieces.h"
#include "game/race/track/GenericEventNode.h"
#include "game/race/track/LevelController.h"
#include "game/race/track/TriggerActions.h"

using KovraEngine::ScriptedSequence, KovraEngine::TutorialTruckWallSmash, KovraEngine::Tutorials::TutorialTankerTakedown,
    KovraEngine::Tutorials::TutorialTankerTakedownEvent, KovraEngine::Tutorials::TutorialTankerTakedownTrigger;

namespace content {

namespace {
// A slow motion in which the player reads a hint, and may have to follow it.
struct Pause {
  SEQUENCE_WAIT_FLAG until;  // what the player has to do before time runs on; NONE: nothing
  float timeScale;           // fraction of the game's speed
  float duration;            // s
};
}  // namespace

static Ref<ScriptedSequence> AddPause(SceneObject& parent, const char* name, const Pause& settings) {
  Ref<ScriptedSequence> pause = SceneObject::Create(name, &parent)->Add<ScriptedSequence>();
  pause->sequenceDuration = settings.duration;
  pause->runOnce = false;
  pause->waitFlag = settings.until;
  pause->waitPoint = .6f;  // share of the duration at which the sequence waits, while time is slow
  pause->timeCurve = Curve::Lines({{0, 1}, {.2f, settings.timeScale}, {.7f, settings.timeScale}, {1, 1}});
  pause->playerInvincibleInSequence = true;
  pause->BroadcastOnSequenceEnd = true;
  return pause;
}

// Adds a place on the track at which a step of the lesson begins. distance: m along the track; event: the step, or NA for none
static Ref<LessonMark> AddMark(SceneObject& parent, float distance, HUD_EVENT_TYPE event) {
  Ref<LessonMark> mark = SceneObject::Create("Mark", &parent)->Add<LessonMark>();
  mark->distance = distance;
  mark->event = event;
  return mark;
}

static constexpr Brush hintYellow{0xFFD400, Surface::Glow};

// Adds a mesh that `build` fills. build: void(MeshBuilder&)
template <class F> static void AddShape(SceneObject& object, const char* name, F build) {
  Owned<Mesh> mesh(new Mesh);
  MeshBuilder builder(*mesh, MeshBuilder::Kind::Moving);
  build(builder);
  AddPiece(object, name, std::move(mesh));
}

// Adds the hints for steering: behind the car, a semicircle with a pointer that turns like the wheels; in front of the camera, a
// disc that sways as the player's thumb should.
static Ref<TutorialInGameHints> AddSteeringHints(SceneObject& parent) {
  constexpr float height = .35f;  // m; lower, a long car would hide half of the hints
  const Brush light{0xF4F6F8, Surface::Glow};
  const Ref<SceneObject> root = SceneObject::Create("Hints", &parent);
  const auto addPart = [](const char* name, Ref<SceneObject> to) { return SceneObject::Create(name, to)->Transform(); };
  const Ref<TutorialInGameHints> hints = root->Add<TutorialInGameHints>();
  hints->semicircle = addPart("Semicircle", root);
  hints->wedge = addPart("Wedge", hints->semicircle->object);
  hints->thumb = addPart("Thumb", root);
  hints->thumbInner = addPart("ThumbInner", hints->thumb->object);

  AddShape(*hints->semicircle->object, "arc", [&](MeshBuilder& builder) {
    constexpr int segments = 24;
    constexpr float arcDegrees = 170;
    const auto arcPoint = [](int i, float radius) {
      const float angle = (float(i) / segments - .5f) * arcDegrees * Pi / 180;
      return Vector3(std::sin(angle) * radius, height, std::cos(angle) * radius);
    };
    for (int i = 0; i < segments; ++i)
      builder.Quad(arcPoint(i, 1.15f), arcPoint(i, 1.25f), arcPoint(i + 1, 1.25f), arcPoint(i + 1, 1.15f), light);
  });
  AddShape(*hints->wedge->object, "pointer", [&](MeshBuilder& builder) {
    builder.Triangle({-.25f, height, .4f}, {0, height, 1.1f}, {.25f, height, .4f}, hintYellow);
  });

  for (auto [part, radius] : {std::pair(hints->thumb, .3f), {hints->thumbInner, .12f}})
    AddShape(*part->object, "disc", [&](MeshBuilder& builder) {
      builder.Pipe({0, 0, 0}, {0, 0, .02f}, radius, 20, light, Ends::Closed);
    });
  root->SetActive(false);
  return hints;
}

// Adds an arrow over the road with the number index + 1. distance: m along the road; aside: m to the right of the driving line
static void AddWaypoint(SceneObject& parent, int index, float distance, float aside) {
  constexpr float arrowTip = 7;  // m above the road
  // A waypoint's arrow floats high above its object, which is therefore below the road.
  constexpr float originHeight = arrowTip - TutorialSteeringWaypoint::arrowHeight;
  const Ref<PlaceOnDrivingLine> placement = SceneObject::Create("Waypoint", &parent)->Add<PlaceOnDrivingLine>();
  placement->distance = distance;
  placement->aside = aside;

  const Ref<SceneObject> root = SceneObject::Create("Trigger", placement->object);
  root->Transform()->SetLocalPosition({0, originHeight, 0});
  root->layer = Layers::EngineTrigger;
  const Ref<engine::BoxCollider> gate = root->Add<engine::BoxCollider>();
  gate->SetSize({7, 6, 4});
  gate->SetCenter({0, 2 - originHeight, 0});  // 2 m above the road
  gate->SetTrigger(true);
  const Ref<TutorialSteeringWaypoint> waypoint = root->Add<TutorialSteeringWaypoint>();

  const Ref<SceneObject> arrow = SceneObject::Create("Arrow", root);
  waypoint->arrowIndicator = arrow->Transform();
  AddShape(*arrow, "arrow", [](MeshBuilder& builder) {
    builder.Triangle({1.5f, 1.6f, 0}, {0, 0, 0}, {-1.5f, 1.6f, 0}, hintYellow);  // visible from both sides
    builder.Triangle({-1.5f, 1.6f, 0}, {0, 0, 0}, {1.5f, 1.6f, 0}, hintYellow);
  });

  const Ref<SceneObject> numbers = SceneObject::Create("Numbers", arrow);
  numbers->Transform()->SetLocalPosition({0, 3.2f, 0});
  numbers->Transform()->SetLocalRotation(Euler(0, 180, 0));  // towards the approaching player
  numbers->Transform()->SetLocalScale(Vector3(2.4f));
  const auto figures = AddStartNumbers(*numbers);                                      // 3, 2, 1 and "GO"
  for (size_t i : {2, 1, 0}) waypoint->numberList.push_back(figures[i]->Transform());  // 1, 2, 3
  waypoint->setActiveNumber(index);
  root->SetActive(false);
}

// Adds the lessons of the first training race: steering, boosting, jumping and braking.
static void AddDrivingLessons(SceneObject& level) {
  // m along the road. `flatPieces` in RoadKind.cpp has to match: the first ramp comes after the hint for jumps.
  constexpr float firstWaypoint = 460, waypointSpacing = 55, boostHint = 630, jumpHint = 1100, brakeHint = 1420;
  const Ref<TutorialSystem> lessons = level.Add<TutorialSystem>();
  SceneObject& root = *SceneObject::Create("Lessons", &level);
  lessons->ss_steerHint = AddPause(root, "Steer", {.until = SEQUENCE_WAIT_FLAG::tutorial_turn, .timeScale = .35f, .duration = 5});
  lessons->ss_boostHint =
      AddPause(root, "Boost", {.until = SEQUENCE_WAIT_FLAG::tutorial_boost, .timeScale = .06f, .duration = 1.2f});
  lessons->ss_brakeHint =
      AddPause(root, "Brake", {.until = SEQUENCE_WAIT_FLAG::tutorial_brake, .timeScale = .06f, .duration = 1.2f});
  lessons->ss_jumpHint = AddPause(root, "Jump", {.until = SEQUENCE_WAIT_FLAG::NONE, .timeScale = .3f, .duration = 3.5f});
  lessons->hints = AddSteeringHints(root);
  for (int i = 0; i < 3; ++i) {
    const float aside = i % 2 ? 4 : -4;  // on the left and on the right in turn
    AddWaypoint(root, i, firstWaypoint + waypointSpacing * float(i), aside);
  }
  AddMark(root, boostHint, HUD_EVENT_TYPE::prep_tutorialBoost);
  AddMark(root, jumpHint, HUD_EVENT_TYPE::tutorial_jump);
  AddMark(root, brakeHint, HUD_EVENT_TYPE::tutorial_brake);
}

static void AddStones(TutorialTruckWallSmash& wall) {
  constexpr Vector3 size{1.2f, .5f, .45f};   // m
  constexpr float joint = .03f, bed = .02f;  // gaps between the stones of a row, and between rows, in m
  constexpr int columns = 14, rows = 7;
  static constexpr uint32_t colors[] = {0xB4604A, 0xA4523E, 0xC07458};
  for (int row = 0; row < rows; ++row) {
    const bool isShifted = row % 2 != 0;  // every second row is shifted by half a stone
    for (int i = 0; i < columns - int(isShifted); ++i) {
      const Ref<SceneObject> stone = SceneObject::Create("stone", wall.object);
      const float column = float(i) + .5f * float(isShifted) - columns / 2;
      stone->Transform()->SetLocalPosition({column * (size.x + joint), (float(row) + .5f) * (size.y + bed), 0});
      AddShape(*stone, "shape", [&](MeshBuilder& builder) {
        builder.Box({0, -size.y / 2, 0}, size, {colors[size_t(i) % std::size(colors)]});
      });
      stone->Add<engine::BoxCollider>()->SetSize(size);
      const Ref<engine::RigidBody> body = stone->Add<engine::RigidBody>();
      stone->layer = Layers::EngineGhost;  // cars go through the stones, so that the wall doesn't make the lesson harder
      body->SetMass(.1f);
      body->SetDebris(true);
      wall.m_RigidBodies.push_back(body);
    }
  }
}

// Adds the blow that throws the stones about, and dust. The blow comes from the side of the approaching car.
static void AddBlow(TutorialTruckWallSmash& wall) {
  const Ref<SceneObject> forceOrigin = SceneObject::Create("blow", wall.object);
  forceOrigin->Transform()->SetLocalPosition({0, .8f, -3});
  wall.m_ForceOrigin = forceOrigin->Transform();
  // For the units, see TutorialTruckWallSmash.
  wall.m_ForceOnTrigger = {1.2f, 3};
  wall.m_ForceRadius = 16;
  wall.m_ForceUpModifier = .5f;
  wall.m_MaxVelocityMagnitude = 30;
  wall.m_MaxYMagnitude = 4.5f;

  const Ref<TriggerParticles> dust = SceneObject::Create("dust", wall.object)->Add<TriggerParticles>();
  dust->object->Transform()->SetLocalScale(Vector3(3));
  dust->m_ParticleEvents = {{MakeEffect("rockDust", dust->object)}};
}

// Adds a wall of loose stones across the road. It bursts when the first car reaches it, which is the tanker.
static void AddWall(SceneObject& parent, float distance) {
  const Ref<PlaceOnDrivingLine> placement = SceneObject::Create("Wall", &parent)->Add<PlaceOnDrivingLine>();
  placement->distance = distance;
  placement->object->Transform()->SetLocalPosition({0, -60, 0});  // out of sight until the road is there
  const Ref<TutorialTruckWallSmash> wall = SceneObject::Create("stones", placement->object)->Add<TutorialTruckWallSmash>();
  wall->triggerID = "wallSmash";
  wall->audioTriggerEvent = "trackEvent/TruckBricks";
  AddStones(*wall);
  AddBlow(*wall);

  const Ref<SceneObject> trigger = SceneObject::Create("before", placement->object);
  trigger->layer = Layers::EngineTrigger;
  trigger->Transform()->SetLocalPosition({0, 2, -3});
  const Ref<engine::BoxCollider> gate = trigger->Add<engine::BoxCollider>();
  gate->SetSize({34, 8, 4});
  gate->SetTrigger(true);
  const Ref<GenericEventNode> event = trigger->Add<GenericEventNode>();
  event->nodeType = NODE_TYPE::eventTrigger;
  event->targetID = wall->triggerID;
  event->triggerOnce = true;
}

// Adds the lesson of the third training race, in which the player takes down a tanker.
static void AddTankerLesson(SceneObject& level) {
  constexpr float wall = 650, takedownMode = 800, prompt = 950;  // m along the road
  SceneObject& root = *SceneObject::Create("Tanker", &level);
  AddWall(root, wall);
  const Ref<TutorialTankerTakedown> lesson = root.Add<TutorialTankerTakedown>();
  const Ref<ScriptedSequence> hint =
      AddPause(root, "Takedown", {.until = SEQUENCE_WAIT_FLAG::NONE, .timeScale = .25f, .duration = 3});
  hint->playerInvincibleInSequence = false;  // a hit during the hint has to count
  lesson->m_TakedownHintSequence = hint;
  lesson->m_KeepAheadMode = {.MinDistance = 40, .MaxDistance = 80, .Duration = 4, .SpeedRange = {.1f, .9f}};
  lesson->m_TankerTakedownHits = 3;
  // The tanker slows down so much that even a player who has hit walls catches up. Then it draws away again, since a hit doesn't
  // count while the cars still touch.
  lesson->m_TakedownMode = {.MinDistance = 12, .MaxDistance = 20, .Duration = 4, .SpeedRange = {.15f, .7f}};
  AddTankerEnd(root, *lesson);
  // Delays in s after the end of the race, long enough for the fire to rise.
  level.Get<LevelController>()->levelEndDelay = {
      .isOverride = true, .cinematicOutro = 3.5f, .victoryAnimation = 2, .endScreenLose = 1, .endScreenWin = 4.8f};

  const auto addTrigger = [&](float distance, TutorialTankerTakedownEvent event) {
    const Ref<LessonMark> mark = AddMark(root, distance, HUD_EVENT_TYPE::NA);
    const Ref<TutorialTankerTakedownTrigger> trigger = mark->object->Add<TutorialTankerTakedownTrigger>();
    trigger->m_Event = event;
    mark->target = trigger;
  };
  addTrigger(takedownMode, TutorialTankerTakedownEvent::ActivateTakedownMode);
  addTrigger(prompt, TutorialTankerTakedownEvent::HudTakedownPrompt);
}

// Adds the lesson of the first race for takedowns: time slows down once, while the camera looks at the target.
static void AddTakedownLesson(SceneObject& level) {
  const Ref<TutorialSystemTakedownOnly> lesson = level.Add<TutorialSystemTakedownOnly>();
  lesson->ss_tdHint = AddPause(
      *SceneObject::Create("Lessons", &level), "Takedown", {.until = SEQUENCE_WAIT_FLAG::NONE, .timeScale = .25f, .duration = 3});
  lesson->ss_tdHint->playerInvincibleInSequence = false;  // the first hit comes during the hint, and has to count
}

void AddLessons(SceneObject& level, const std::string& title) {
  if (title == "tutorialChopperAction") AddDrivingLessons(level);
  if (title == "bossTakedownTutorial") AddTankerLesson(level);
  if (title.ends_with("takedownOnly")) AddTakedownLesson(level);
}

}  // namespace content
