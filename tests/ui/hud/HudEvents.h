#pragma once
#include <any>
#include <utility>
#include "game/race/session/GameEvents.h"

// Sends an event to the HUD, as the race does. HUD_EVENT_TYPE tells which events have a parameter or an object.
inline void SendHudEvent(HUD_EVENT_TYPE type, float param = 0, std::any object = {}) {
  GameEvents::BroadcastHUDEvent({.eventType = type, .eventParam = param, .eventObject = std::move(object)});
}
inline void SendHudEvent(HUD_EVENT_TYPE type, std::any object) { SendHudEvent(type, /*param=*/0, std::move(object)); }
