#pragma once
#include "engine/interface/Canvas.h"
#include "engine/render/Display.h"
#include "engine/window/Screen.h"
#include "tests/World.h"

namespace engine {

// Base of tests that draw a canvas with OpenGL, and look at its pixels. The canvas has 100 x 100 units. Each unit is a pixel,
// unless the test enlarges the screen.
struct PaintingTest : testing::Test {
  PaintingTest() {
    Screen::SetDeviceSize(100, 100);
    Display::Open(Display::Kind::OffScreen);
    canvas = CreateCanvas("Canvas");
  }
  ~PaintingTest() override { Display::Close(); }

  static Ref<SceneObject> CreateCanvas(const char* name) {
    const Ref<SceneObject> object = SceneObject::Create(name);
    object->Add<Canvas>()->SetScaling({100, 100});
    return object;
  }
  // corner: the lower left one, from that of the parent
  static Ref<Image> AddBox(Ref<SceneObject> parent, Vector2 corner, Vector2 size, Color color) {
    const Ref<Image> box = SceneObject::Create("Box", parent)->Add<Image>();
    box->rect.SetPlace({.anchorMin = {0, 0}, .anchorMax = {0, 0}, .pivot = {0, 0}, .position = corner, .size = size});
    box->SetColor(color);
    return box;
  }

  // Returns the colour of a pixel in the last picture; x and y count from the lower left.
  static Color ColorAt(int x, int y) {
    const uint32_t pixel = Display::Screenshot()->At(x, y);  // red is in the lowest byte
    return {float(pixel & 255) / 255, float(pixel >> 8 & 255) / 255, float(pixel >> 16 & 255) / 255, 1};
  }
  // Counts the pixels in the last picture that are more than half as bright as white.
  static int CountBrightPixels() {
    const Owned<Texture> picture = Display::Screenshot();
    return int(std::ranges::count_if(picture->pixels, [](uint32_t pixel) { return (pixel & 255) > 128; }));
  }

  Ref<SceneObject> canvas;
  static constexpr Color red{1, 0, 0, 1};
  static constexpr Color green{0, 1, 0, 1};
  static constexpr Color black{0, 0, 0, 1};
};

}  // namespace engine
