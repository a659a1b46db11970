#pragma once
#include <any>
#include <string>
#include "engine/core/EnumNames.h"
#include "engine/core/Event.h"
#include "engine/core/Static.h"

// Events by which a race informs the rest of the game: state changes, and messages to the HUD, the race screen, audio and
// tutorials.

// States of a race. The usual course: loading, starting, cinematic, raceIntro, rollingStart, running, wonLevel or lostLevel,
// suspended, closed. Not every race has a cinematic and a rolling start.
ENUM(ENGINESTATE,
    loading,       // level and cars are being created
    raceIntro,     // the intro plays: the track, the rivals, the countdown
    running,       // the player drives
    cinematic,     // the level's cutscene plays, before the intro
    rollingStart,  // an intro during which the cars drive already
    playerDied,    // the player's car is wrecked; the game may offer to repair it
    wonLevel,      // the race is over and won; the cars keep moving
    lostLevel,     // the same after a defeat
    paused,        // time stands still until the player returns
    closed,        // shut down
    suspended,     // the world slows to a standstill behind the results
    starting,      // set up; lighting, goals and audio are being prepared
    outOfBounds,   // the player's car has left the track and is about to respawn
    reload)        // the same race is about to be set up again

// Types of messages, with the contents of EngineHUDEvent that they use. A track's event nodes can send any type
// (GenericEventNode::hudEventType), but without contents.
//   (track)   sent only by tracks
//   (unused)  nothing reacts to it
ENUM(HUD_EVENT_TYPE,
    NA,                           // no message
    rivalTakedown,                // (track) (unused)
    drift,                        // (track) (unused)
    airTime,                      // (track) (unused)
    tookDamage,                   // (track) (unused)
    crashed,                      // (track) (unused)
    wonLevel,                     // the player has won; param: the player's lap time in s
    lostLevel,                    // the player has lost
    exit,                         // the race is left
    increasedProgress,            // each frame; param: m left in time trials, m driven in endless races
    racePositionsUpdate,          // object: std::array<int, 2>, the player's place from 1 and the number of cars
    showMissionBrief,             // param: s before the text appears
    timerUpdate,                  // each frame of a survival race; param: s left; (unused)
    laptimeUpdate,                // each frame of a time trial; param: s since the start; (unused)
    statsUpdate,                  // object: Row<DStatsTracking>; param: its new value; message: its name
    wrongWay,                     // the player drives in the wrong direction; param: s for which this has lasted
    respawn,                      // the player's car has respawned on the road
    highscoreUpdate,              // each frame of a record distance; param: m; (unused)
    tutorial_steer,               // starts the steering lesson
    tutorial_hitWaypoint,         // the waypoint of the steering lesson is reached; (unused)
    tutorial_boost,               // message: "prompt" when the lesson starts, "complete" when the player has boosted
    tutorial_takedown,            // starts the takedown lesson; object: Ref<Transform> of the target
    sequenceEnded,                // message: name that the sequence broadcasts, or "introDone" after the race intro
    destruction,                  // object: std::array<int, 2>, the player's destruction points and the required number of points
    land,                         // object: std::pair<bool, float>, whether it is the player's car, and the force of the landing
    wrongWayCorrected,            // the player drives in the right direction again
    reset,                        // (track) (unused)
    tutorial_pause,               // (track) (unused)
    countdownTimeExtend,          // (track) the HUD highlights the timer
    raceExtenderShown,            // the game offers to repair the wrecked car and continue the race
    raceExtenderClosed,           // (track) closes all popups
    racerSpawned,                 // object: Ref<DriftCar> of a new rival
    resumeCountdown,              // each frame of the countdown after a pause; param: s left on its clock
    resumeCountdownEnd,           // the countdown has ended, and the race continues
    closePopups,                  // (track) closes all popups
    beginCinematic,               // the HUD fades out
    endCinematic,                 // (track) the HUD fades in
    tutorial_sensitivity,         // (track) (unused)
    tutorial_sensitivity_end,     // (track) (unused)
    tutorial_marker_hit,          // (track) (unused)
    uiShake,                      // param: strength
    raceStartCountdown,           // (track) (unused)
    raceStartCountdownEnd,        // "go" at a rev-counter start
    timeAdded,                    // param: s
    explosionHit,                 // the player's car is hit; param: twice the magnitude of the explosion
    cacheTutorialPopups,          // the lessons begin soon, so their popups are created now
    raceTachoStart,               // the rev-counter game begins; object: Shared<ITachoDataProvider>
    raceTachoUpdate,              // each frame of the rev-counter game; param: the needle's position, 0 to 1
    raceTachoInput,               // param: 1 while the player revs, else 0
    raceTachoResult,              // param: TachoResult
    takedownEvent,                // the player has taken down a car; object: TakedownEvent
    playerHealthGain,             // param: points, of which a car has 100
    racerDespawned,               // object: Ref<DriftCar> of a rival that leaves the race
    hudActivate,                  // the HUD appears at once
    furyModeStarted,              // the player's fury mode begins; object: pointer to its FuryModeState
    furyModeStoppped,             // the player's fury mode ends; object: as above; (unused)
    bonusCashAwarded,             // param: amount
    displaySuper,                 // shows the title of the race; param: s
    tutorial_jump,                // starts the lesson about jumps
    tutorial_brake,               // starts the lesson about braking
    prep_tutorialBoost,           // starts the boost lesson
    startCarAudio,                // the engine sounds start
    raceTachoTutorialStart,       // the explanation of the rev-counter game begins; object: Shared<ITachoDataProvider>
    raceTachoTutorialEnd,         // the explanation ends; param: the needle's position, 0 to 1
    tutorial_drivingTrouble,      // hint for players who crash often
    tutorial_boostReminder,       // hint for players who don't boost
    showManualRespawnButton,      // the player is stuck or drives the wrong way
    hideManualRespawnButton,      // the player is no longer stuck or driving the wrong way
    raceTachoHideThumbIndicator,  // the player has begun to rev
    raceTachoShowThumbIndicator,  // shows where to press to rev
    raceTachoShowThumbTutorial,   // the same, with an explanation
    brake_reminder,               // hint for players who have overtaken their target
    raceGameplayStart,            // the player can drive, also after a pause
    tap_reminder,                 // tells the player that the thumb now steers instead of revving the engine
    playerInflictedDamage,        // object: DamageInflictedEvent
    hide_ui,                      // the HUD slides out
    show_ui)                      // the HUD slides in

// A message. The sender may reuse the record at once, so listeners read it during the call and keep at most a copy of eventObject.
struct EngineHUDEvent {
  HUD_EVENT_TYPE eventType = HUD_EVENT_TYPE::NA;  // determines what the other members contain
  float eventParam = 0;
  std::string eventMessage;
  std::any eventObject;

  // ---- not called by the game yet
  EngineHUDEvent& Reset() {
    *this = {};
    return *this;
  }
};

// A change of the race's state.
struct EngineStateEvent {
  ENGINESTATE oldState;
  ENGINESTATE newState;
};

// Sends both kinds of events. Listeners add themselves to the two static events.
class GameEvents {
 public:
  static engine::Static<engine::Event<const EngineStateEvent&>> EngineStateChanged;
  static engine::Static<engine::Event<const EngineHUDEvent&>> EngineHUDEventTriggered;
  static void BroadcastStateChanged(const EngineStateEvent& inEvent) { EngineStateChanged(inEvent); }
  static void BroadcastHUDEvent(const EngineHUDEvent& inEvent) { EngineHUDEventTriggered(inEvent); }
};
