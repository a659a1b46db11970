#pragma once
#include <any>
#include <string>
#include <utility>
#include "engine/interface/Canvas.h"
#include "engine/interface/Template.h"
#include "engine/window/Screen.h"
#include "game/race/session/GameEvents.h"
#include "tests/World.h"

// Sends a HUD event, as the race does.
inline void SendHudEvent(HUD_EVENT_TYPE type, float param = 0, std::any object = {}) {
  GameEvents::BroadcastHUDEvent({.eventType = type, .eventParam = param, .eventObject = std::move(object)});
}

// Creates gauges from their templates on a screen.
struct Gauges : testing::Test {
  Gauges() {
    engine::Screen::SetDeviceSize(1080, 1920);
    screen = engine::SceneObject::Create("Screen");
    screen->Add<engine::Canvas>();
  }
  template <class T> engine::Ref<T> Create(const std::string& name) {
    return engine::Templates::Make("hud/" + name, screen)->Get<T>();
  }
  // label, child: names of objects anywhere below the gauge
  static std::string Text(engine::Ref<engine::Component> gauge, const std::string& label) {
    return gauge->object->FindDescendant(label)->Get<engine::TextLabel>()->Text();
  }
  static float Scale(engine::Ref<engine::Component> gauge, const std::string& child) {
    return gauge->object->FindDescendant(child)->Transform()->LocalScale().x;
  }
  engine::Ref<engine::SceneObject> screen;
};
