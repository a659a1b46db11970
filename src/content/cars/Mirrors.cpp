// The right wing mirror. SheetMetal::Mirror adds the left one, as for all details.
#include <cmath>
#include "content/cars/CarDetails.h"

namespace content {

// Adds a rounded housing with the glass at its back.
static void AddMirrorHousing(SheetMetal& sheet, Vector3 middle) {
  constexpr int sides = 10;
  constexpr float halfWidth = .08f, heightAbove = .046f, heightBelow = .036f;  // m from the middle
  struct Section {
    float z;     // m ahead of the middle
    float size;  // relative to the largest section
  };
  constexpr Section sections[] = {{-.065f, .9f}, {-.045f, 1}, {.025f, 1}, {.08f, .72f}, {.09f, .3f}};

  const auto flattened = [](float v) { return std::copysign(std::pow(std::abs(v), .7f), v); };  // boxier than a circle
  SheetMetal::Lines rings;
  for (const Section& section : sections) {
    std::vector<Vector3> ring;
    for (int i = 0; i < sides; i++) {
      const float angle = i * 2 * Pi / sides;
      const float right = flattened(std::cos(angle)), up = flattened(std::sin(angle));
      const float height = up < 0 ? heightBelow : heightAbove;
      ring.push_back(middle + Vector3(right * halfWidth * section.size, up * height * section.size, section.z));
    }
    rings.push_back(ring);
  }
  sheet.AddTube(rings, Finish::Paint, CarPart::Body, Crease{70});

  const std::vector<Vector3>& back = rings.front();
  for (int i = 1; i + 1 < sides; i++) sheet.AddTriangle(back[0], back[i + 1], back[i], {Finish::Glass});
  const std::vector<Vector3>& front = rings.back();
  for (int i = 1; i + 1 < sides; i++) sheet.AddTriangle(front[0], front[i], front[i + 1], {Finish::Paint});
}

void AddMirrors(CarShell& shell) {
  const float z = shell.shape.MirrorZ();
  const float doorX = shell.HalfWidth(z) - .09f;  // the door leans inwards here
  const float housingY = shell.shoulderHeight(z) + .075f;
  AddMirrorHousing(shell.sheet, {doorX + .10f, housingY, z});

  // The arm joins the housing to the foot, which stands on the door.
  const Vector3 arm(doorX, housingY - .045f, z), armSize(.14f, .03f, .05f);
  const Vector3 foot(doorX - .02f, housingY - .085f, z), footSize(.08f, .11f, .06f);
  shell.sheet.AddBlock(arm, armSize, /*bevel=*/.008f, Finish::Plastic);
  shell.sheet.AddBlock(foot, footSize, /*bevel=*/.008f, Finish::Plastic);
}

}  // namespace content
