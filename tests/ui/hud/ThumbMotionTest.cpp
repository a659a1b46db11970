// How the HUD follows the player's thumb, and shows new players where to put it.
#include "engine/input/Input.h"
#include "game/boot/Main.h"
#include "game/profile/UserSettingsData.h"
#include "game/race/modes/DTraining.h"
#include "tests/ui/hud/HudMotions.h"

using namespace engine;

// Plays scripted touches against the HUD and compares the motion under a name. A test picks the
// steering setting, calls Drive, runs a chain of named acts with their lengths, and ends with
// motion->Compare. The acts build on each other: a touch stays down until a later act lifts it, so
// their order matters.
struct ThumbMotions : GaugeMotions {
  using Steering = UserSettingsData::Steering;

  ThumbMotions() : GaugeMotions(Driver::Touches) { FreezeRace(); }

  void RecordSteeringLesson(Steering controls) {
    // The setting is stored before Drive, so the race of the lesson starts with it.
    UserSettingsData::SetSteerControls(controls);
    Drive(*DTraining::Training()->races.at(0), {"Thumbprint", "SteeringArrowsContainer", "TapSteeringControl"});
    Act("how to steer", 2.2f, [] {
      SendHudEvent(HUD_EVENT_TYPE::cacheTutorialPopups);
      SendHudEvent(HUD_EVENT_TYPE::tutorial_steer);
    });
    Act("a touch", .8f, [] { Input::TouchDown(0, {400, 200}); });
    Act("the touch ends", 1.5f, [] { Input::TouchUp(0); });
    // The pictures of the thumbs only disappear with the next lesson.
    Act("the boost lesson follows", 1, [&] {
      // The popup is closed before the broadcast, while the current one still belongs to the
      // steering lesson.
      popups->CurrentPopup()->ClosePopup();
      GameEvents::BroadcastHUDEvent({.eventType = HUD_EVENT_TYPE::tutorial_boost, .eventMessage = "prompt"});
    });
  }
};

TEST_F(ThumbMotions, WhileSteering) {
  UserSettingsData::SetSteerControls(Steering::Drag);
  UserSettingsData::SetSteeringIndicator(true);
  eachFrame = [&] { bench.Handling().carRB->SetVelocity({0, 0, 30}); };
  Drive({"SteeringIndicator", "SpeedAtThumb"});
  Act("the race begins", .3f, [] {});
  Act("the thumb is put down", .8f, [] { Input::TouchDown(0, {400, 200}); });
  Act("the thumb steers to the right", .8f, [] { Input::TouchMove(0, {600, 213}); });
  Act("the thumb is at the corner", .3f, [] { Input::TouchMove(0, {5, 5}); });
  Act("the thumb is among the gauges", .8f, [] { Input::TouchMove(0, {600, 667}); });
  // This is the place where the thumb steered to the right, so the move is purely vertical, from y
  // = 667 to 213.
  Act("the thumb comes back", .5f, [] { Input::TouchMove(0, {600, 213}); });
  Act("the thumb is lifted", 1.2f, [] { Input::TouchUp(0); });
  motion->Compare("thumb");
}

TEST_F(ThumbMotions, InTheSteeringLesson) {
  world::Make<Main>();  // HUDSteeringArrows runs its animation on Main
  RecordSteeringLesson(Steering::Drag);
  motion->Compare("lesson_drag");
  // The first lesson is compared before the restart, so each setting gets a result of its own.
  AnnounceRestart();
  RecordSteeringLesson(Steering::Tap);
  motion->Compare("lesson_tap");
}
