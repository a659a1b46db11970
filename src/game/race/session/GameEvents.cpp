/*
 * Defines the two static events through which broadcasts reach the listeners.
 */
#include "game/race/session/GameEvents.h"

engine::Static<engine::Event<const EngineStateEvent&>> GameEvents::EngineStateChanged;
engine::Static<engine::Event<const EngineHUDEvent&>> GameEvents::EngineHUDEventTriggered;
