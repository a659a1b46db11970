#pragma once
#include <any>
#include <string>
#include "engine/core/EnumNames.h"
#include "engine/core/Event.h"
#include "engine/core/Static.h"

// Events by which a race informs the rest of the game: state changes, and messages to the HUD, the race screen, audio and
// tutorials.

// States of a race. outOfBounds: the player's car has left the track and is about to be put back. suspended: the race is over, and
// the world slows to a standstill behind the results. closed: shut down. reload: being set up again.
ENUM(ENGINESTATE, loading, raceIntro, running, cinematic, rollingStart, playerDied, wonLevel, lostLevel, paused, closed, suspended,
    starting, outOfBounds, reload)

ENUM(HUD_EVENT_TYPE, NA, rivalTakedown, drift, airTime, tookDamage, crashed, wonLevel, lostLevel, exit, increasedProgress,
    racePositionsUpdate, showMissionBrief, timerUpdate, laptimeUpdate, statsUpdate, wrongWay, respawn, highscoreUpdate,
    tutorial_steer, tutorial_hitWaypoint, tutorial_boost, tutorial_takedown, sequenceEnded, destruction, land, wrongWayCorrected,
    reset, tutorial_pause, countdownTimeExtend, raceExtenderShown, raceExtenderClosed, racerSpawned, resumeCountdown,
    resumeCountdownEnd, closePopups, beginCinematic, endCinematic, tutorial_sensitivity, tutorial_sensitivity_end,
    tutorial_marker_hit, uiShake, raceStartCountdown, raceStartCountdownEnd, timeAdded, explosionHit, cacheTutorialPopups,
    raceTachoStart, raceTachoUpdate, raceTachoInput, raceTachoResult, takedownEvent, playerHealthGain, racerDespawned, hudActivate,
    furyModeStarted, furyModeStoppped, bonusCashAwarded, displaySuper, tutorial_jump, tutorial_brake, prep_tutorialBoost,
    startCarAudio, raceTachoTutorialStart, raceTachoTutorialEnd, tutorial_drivingTrouble, tutorial_boostReminder,
    showManualRespawnButton, hideManualRespawnButton, raceTachoHideThumbIndicator, raceTachoShowThumbIndicator,
    raceTachoShowThumbTutorial, brake_reminder, raceGameplayStart, tap_reminder, playerInflictedDamage, hide_ui, show_ui)

// A single message. The sender reuses the record at once, so listeners read it during the call and may keep only eventObject.
struct EngineHUDEvent {
  HUD_EVENT_TYPE eventType = HUD_EVENT_TYPE::NA;
  // The meaning of number, text and object depends on the event type.
  float eventParam = 0;
  std::string eventMessage;
  std::any eventObject;
  EngineHUDEvent& Reset() {
    *this = {};
    return *this;
  }
};

struct EngineStateEvent {
  ENGINESTATE oldState;
  ENGINESTATE newState;
};

class GameEvents {
 public:
  static engine::Static<engine::Event<const EngineStateEvent&>> EngineStateChanged;
  static engine::Static<engine::Event<const EngineHUDEvent&>> EngineHUDEventTriggered;
  static void BroadcastStateChanged(const EngineStateEvent& inEvent) { EngineStateChanged(inEvent); }
  static void BroadcastHUDEvent(const EngineHUDEvent& inEvent) { EngineHUDEventTriggered(inEvent); }
};
