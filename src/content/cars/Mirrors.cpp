#include <algorithm>
#include <array>
#include <cmath>
#include "content/cars/CarDetails.h"

namespace content {

// The shell is the right half of the car, so this adds the right mirror, and the left one is its reflection: a rounded housing with
// the glass at its back, on an arm and a foot.
void AddMirrors(CarShell& shell) {
  SheetMetal& sheet = shell.sheet;
  const float z = shell.shape.MirrorZ(), x = shell.HalfWidth(z) - 0.09f, y = shell.shoulderHeight(z) + 0.075f;
  const float housingX = x + 0.10f, housingHalfWidth = 0.08f;
  struct Section {
    float z;     // m ahead of the mirror's middle
    float size;  // relative to the largest one
  };
  constexpr std::array<Section, 5> sections{{{-0.065f, 0.9f}, {-0.045f, 1}, {0.025f, 1}, {0.08f, 0.72f}, {0.09f, 0.3f}}};
  constexpr int sides = 10;
  const auto flattened = [](float v) { return std::copysign(std::pow(std::abs(v), 0.7f), v); };  // boxier than a circle
  std::vector<std::vector<Vector3>> rings;
  for (const Section& section : sections) {
    std::vector<Vector3> ring;
    for (int i = 0; i < sides; i++) {
      const float angle = i * 2 * Pi / sides, cosine = std::cos(angle), sine = std::sin(angle);
      const float height = sine < 0 ? .036f : .046f;  // flatter below
      ring.push_back({housingX + flattened(cosine) * housingHalfWidth * section.size, y + flattened(sine) * height * section.size,
          z + section.z});
    }
    rings.push_back(ring);
  }
  sheet.AddTube(rings, Finish::Paint, CarPart::Body, Crease{70});

  const std::vector<Vector3>&back = rings.front(), &front = rings.back();
  for (int i = 1; i + 1 < sides; i++) sheet.Add(back[0], back[i + 1], back[i], Finish::Glass);
  for (int i = 1; i + 1 < sides; i++) sheet.Add(front[0], front[i], front[i + 1], Finish::Paint);  // the cap
  sheet.AddBlock({x, y - 0.045f, z}, {0.14f, 0.03f, 0.05f}, 0.008f, Finish::Plastic);              // the arm
  sheet.AddBlock({x - 0.02f, y - 0.085f, z}, {0.08f, 0.11f, 0.06f}, 0.008f, Finish::Plastic);      // the foot on the door
}

}  // namespace content
