#pragma once
#include "engine/input/Input.h"
#include "engine/interface/Canvas.h"
#include "engine/interface/Controls.h"
#include "engine/interface/Pointer.h"
#include "engine/window/Screen.h"
#include "tests/World.h"

// A portrait screen of 1080 x 1920 pixels with an empty canvas of the same size, which receives touches.
struct TouchScreen {
  engine::Ref<engine::SceneObject> canvas;
  engine::Ref<engine::PointerDispatcher> dispatcher;

  TouchScreen() {
    engine::Screen::SetDeviceSize(1080, 1920);
    engine::Screen::Update();
    canvas = engine::SceneObject::Create("Canvas");
    canvas->Add<engine::Canvas>();
    dispatcher = canvas->Add<engine::PointerDispatcher>();
    world::Frames();
  }

  // Adds a visible box. corner: its lower left corner, from that of its parent
  static engine::Ref<engine::RectTransform> AddBox(
      const char* name, engine::Ref<engine::SceneObject> parent, engine::Vector2 corner, engine::Vector2 size) {
    auto rect = engine::RectOf(engine::SceneObject::Create(name, parent));
    rect->SetPlace({.anchorMin = {0, 0}, .anchorMax = {0, 0}, .pivot = {0, 0}, .position = corner, .size = size});
    rect->object->Add<engine::Image>();
    return rect;
  }
  // Adds a control to the canvas.
  template <class Control> engine::Ref<Control> Add(const char* name, engine::Vector2 corner, engine::Vector2 size) {
    return AddBox(name, canvas, corner, size)->object->template Add<Control>();
  }

  // Adds a list, 400 units wide, at the lower left. Returns its content.
  engine::Ref<engine::RectTransform> AddList(float height, float contentHeight) {
    auto view = AddBox("View", canvas, {0, 0}, {400, height});
    auto content = AddBox("Content", view->object, {0, 0}, {400, contentHeight});
    // as wide as the view, and hanging from its top
    content->SetPlace(
        {.anchorMin = {0, 1}, .anchorMax = {1, 1}, .pivot = {.5f, 1}, .position = {0, 0}, .size = {0, contentHeight}});
    view->object->Add<engine::ScrollView>()->SetContent(content);
    return content;
  }

  static void Tap(engine::Vector2 position, int finger = 0) {
    engine::Input::TouchDown(finger, position);
    world::Frames(2);
    engine::Input::TouchUp(finger);
    world::Frames(2);
  }
  // Flicks upwards at the left of the screen, where AddList puts its list. The list then glides on.
  static void Flick() {
    engine::Input::TouchDown(0, {200, 100});
    for (int i = 1; i <= 5; ++i) {
      world::Frames();
      engine::Input::TouchMove(0, {200, 100 + i * 40});
    }
    engine::Input::TouchUp(0);
  }
};

// Returns the number of clicks that a button receives while the function runs.
int ClicksDuring(engine::Ref<engine::Button> button, auto&& function) {
  int clicks = 0;
  const auto subscription = button->onClick.Add([&] { ++clicks; });
  function();
  return clicks;
}
