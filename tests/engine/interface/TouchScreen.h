#pragma once
#include "engine/input/Input.h"
#include "engine/interface/Canvas.h"
#include "engine/interface/Controls.h"
#include "engine/interface/Pointer.h"
#include "engine/window/Screen.h"
#include "tests/World.h"

namespace engine {

// A portrait screen of 1080 x 1920 pixels, with an empty canvas that receives touches. A unit of the canvas is a pixel. Positions
// count from the lower left.
struct TouchScreen {
  Ref<SceneObject> canvas;
  Ref<PointerDispatcher> dispatcher;

  TouchScreen() {
    Screen::SetDeviceSize(1080, 1920);
    Screen::Update();
    canvas = SceneObject::Create("Canvas");
    canvas->Add<Canvas>();
    dispatcher = canvas->Add<PointerDispatcher>();
    world::Frames();
  }

  // Adds a visible box. corner: its lower left corner, from that of its parent
  static Ref<RectTransform> AddBox(const char* name, Ref<SceneObject> parent, Vector2 corner, Vector2 size) {
    auto rect = RectOf(SceneObject::Create(name, parent));
    rect->SetPlace({.anchorMin = {0, 0}, .anchorMax = {0, 0}, .pivot = {0, 0}, .position = corner, .size = size});
    rect->object->Add<Image>();
    return rect;
  }
  // Adds a control to the canvas.
  template <class Control> Ref<Control> Add(const char* name, Vector2 corner, Vector2 size) {
    return AddBox(name, canvas, corner, size)->object->template Add<Control>();
  }

  // Runs two frames: the first one processes the input, the second one may be needed for its indirect effects.
  static void HandleInput() { world::Frames(2); }
  static void Tap(Vector2 position) {
    Input::TouchDown(0, position);
    HandleInput();
    Input::TouchUp(0);
    HandleInput();
  }
};

// Returns the number of clicks that a button receives while the function runs.
int ClicksDuring(Ref<Button> button, auto&& function) {
  int clicks = 0;
  const auto subscription = button->onClick.Add([&] { ++clicks; });
  function();
  return clicks;
}

}  // namespace engine
