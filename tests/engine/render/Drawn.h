#pragma once
#include <string>
#include "engine/render/Camera.h"
#include "engine/render/Display.h"
#include "engine/render/Renderer.h"
#include "engine/render/Shader.h"
#include "engine/render/Shapes.h"
#include "engine/window/Screen.h"
#include "tests/World.h"

namespace engine {

// Colours of pixels are written as 0xAABBGGRR. These two are without alpha, as MiddleColor returns them.
constexpr uint32_t pureRed = 0x0000FF, pureGreen = 0x00FF00;
inline int RedOf(uint32_t pixel) { return int(pixel & 255); }
inline int GreenOf(uint32_t pixel) { return int(pixel >> 8 & 255); }
inline int BlueOf(uint32_t pixel) { return int(pixel >> 16 & 255); }
inline int AlphaOf(uint32_t pixel) { return int(pixel >> 24); }

// Base of tests that draw with OpenGL into a picture of 64 x 64 pixels, and look at its colours.
class Drawn : public testing::Test {
 protected:
  void SetUp() override {
    Screen::SetDeviceSize(64, 64);
    Display::Open(Display::Kind::OffScreen);
  }
  void TearDown() override { Display::Close(); }

  Ref<Camera> AddCamera() {
    auto camera = SceneObject::Create("camera")->Add<Camera>();
    camera->clear = Camera::Clear::Color;
    camera->background = {0, 0, 0, 0};
    return camera;
  }
  // The camera looks along z from the origin, so a square is only visible at a positive z.
  Ref<MeshRenderer> AddSquare(Vector3 place, Ref<Material> material = nullptr) {
    auto square = SceneObject::Create("square")->Add<MeshRenderer>();
    square->mesh = SquareMesh();
    square->object->Transform()->SetPosition(place);
    square->SetSharedMaterial(material);
    return square;
  }
  // The colour in the middle of the screen, without alpha.
  static uint32_t MiddleColor() {
    Owned<Texture> picture = Display::Screenshot();
    return picture->At(32, 32) & 0xFFFFFF;
  }
};

// Returns the source code of a shader that draws everything in this colour. declarations: of the values that `color` uses
inline std::string ShaderThatReturns(const std::string& color, const std::string& declarations) {
  return "#blend over\n" + declarations + "\nout vec4 result;\nvoid main() { result = " + color + "; }\n";
}

}  // namespace engine
