#pragma once
#include <string>
#include "tests/toolkit/framework/Interface.h"
#include "tests/ui/hud/HudEvents.h"

// Single gauges, without the rest of the HUD, on a screen in portrait format.
struct Gauges : testing::Test {
  engine::Ref<engine::SceneObject> screen;

  Gauges() {
    ResizeScreen(portraitScreen);
    screen = engine::SceneObject::Create("Screen");
    screen->Add<engine::Canvas>();
  }
  // Creates a gauge from its template in assets/templates/hud/.
  template <class T> engine::Ref<T> Create(const std::string& name) {
    return engine::Templates::Make("hud/" + name, screen)->Get<T>();
  }

  // ---- parts of a gauge, by name
  static engine::Ref<engine::SceneObject> Part(engine::Ref<engine::Component> gauge, const std::string& name) {
    return gauge->object->FindDescendant(name);
  }
  static std::string Text(engine::Ref<engine::Component> gauge, const std::string& label) { return TextOf(gauge->object, label); }
};
