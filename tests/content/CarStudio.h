#pragma once
#include <cstdint>
#include <string>
#include <utility>
#include <vector>
#include "engine/render/Camera.h"
#include "engine/render/Light.h"
#include "engine/render/Texture.h"

// Pictures of cars for the long tests that compare them.
namespace studio {

constexpr int width = 480, height = 300;  // pixels of a picture
inline constexpr engine::Color background = engine::Color::Hex(0x30363E);

// The direction from the car to the camera.
struct View {
  const char* name;
  float side;  // degrees from the car's nose towards its right
  float up;    // degrees above the horizon
};

// Takes pictures of a car in sunlight, against a plain background.
class Studio {
 public:
  Studio();
  // nearPlane: m from the camera. Another value than the usual one rounds depths differently, which changes which of two faces in
  // the same plane is visible.
  engine::Owned<engine::Texture> Picture(engine::SceneObject& car, const View& view, float nearPlane = .1f);

 private:
  void PointAt(engine::SceneObject& car, const View& view);
  const engine::Ref<engine::Camera> camera = engine::SceneObject::Create("camera")->Add<engine::Camera>();
  const engine::Ref<engine::Light> sun = engine::SceneObject::Create("sun")->Add<engine::Light>();
};

// Returns the largest difference between two pixels in red, green or blue, from 0 to 255.
int ChannelDifference(uint32_t a, uint32_t b);
// Returns whether a pixel belongs to the car: whether it differs from the picture's corner, which shows the background.
bool IsCar(const engine::Texture& picture, uint32_t pixel);

// A sheet of pictures, each with its name below.
class Sheet {
 public:
  explicit Sheet(int columns) : columns(columns) {}
  void Add(const std::string& name, engine::Owned<engine::Texture> picture) { pictures.emplace_back(name, std::move(picture)); }
  const std::vector<std::pair<std::string, engine::Owned<engine::Texture>>>& Pictures() const { return pictures; }
  // Saves the sheet as NAME.png in the folder that the environment variable VEXA_ROAD_ALBUM names. Without it, nothing is saved.
  void Save(const std::string& name) const;

 private:
  engine::Owned<engine::Texture> Compose() const;
  const int columns;
  std::vector<std::pair<std::string, engine::Owned<engine::Texture>>> pictures;
};

}  // namespace studio
