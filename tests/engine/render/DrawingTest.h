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

// Colours of pixels are written as 0xAABBGGRR. These two are without alpha, as the functions of DrawingTest return them.
constexpr uint32_t pureRed = 0x0000FF, pureGreen = 0x00FF00;
inline int RedOf(uint32_t pixel) { return int(pixel & 255); }
inline int GreenOf(uint32_t pixel) { return int(pixel >> 8 & 255); }
inline int BlueOf(uint32_t pixel) { return int(pixel >> 16 & 255); }
inline int AlphaOf(uint32_t pixel) { return int(pixel >> 24); }

// Base of tests that draw with OpenGL into a picture of 64 x 64 pixels, and look at its colours.
struct DrawingTest : testing::Test {
  DrawingTest() {
    Screen::SetDeviceSize(64, 64);
    Display::Open(Display::Kind::OffScreen);
  }
  ~DrawingTest() override { Display::Close(); }

  // Adds a camera at the origin that looks along z. Its background is transparent.
  static Ref<Camera> AddCamera() {
    const Ref<Camera> camera = SceneObject::Create("camera")->Add<Camera>();
    camera->clear = Camera::Clear::Color;
    camera->background = {0, 0, 0, 0};
    return camera;
  }
  // Adds a square of 1 m. It faces -z, so the camera sees it at a positive z.
  static Ref<MeshRenderer> AddSquare(Vector3 center, Ref<Material> material = nullptr) {
    const Ref<MeshRenderer> square = SceneObject::Create("square")->Add<MeshRenderer>();
    square->mesh = SquareMesh();
    square->object->Transform()->SetPosition(center);
    square->SetSharedMaterial(material);
    return square;
  }

  // Runs a frame, and returns the picture on the screen.
  static Owned<Texture> Draw() {
    world::Frames();
    return Display::Screenshot();
  }
  // Returns the colour in the middle of the screen as last drawn, without alpha.
  static uint32_t MiddleColor() { return Display::Screenshot()->At(32, 32) & 0xFFFFFF; }
  // Runs some frames, and returns the colour that is then in the middle of the screen.
  static uint32_t DrawMiddleColor() {
    world::Frames(2);
    return MiddleColor();
  }
};

// Returns the source code of a shader that draws everything in this colour, such as "vec4(wet)". declarations: those of the values
// that the colour depends on, such as "uniform float wet;"
inline std::string ShaderThatReturns(const std::string& color, const std::string& declarations = "") {
  return "#blend over\n" + declarations + "\nout vec4 result;\nvoid main() { result = " + color + "; }\n";
}

}  // namespace engine
