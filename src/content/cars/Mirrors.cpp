#include <algorithm>
#include <array>
#include <cmath>
#include "content/cars/CarDetails.h"

namespace content {

static constexpr int mirrorSides = 10;

// Adds the rounded housing of the right mirror, with the glass at its back.
static void AddMirrorHousing(SheetMetal& sheet, Vector3 middle) {
  struct Section {
    float z;     // m ahead of the middle
    float size;  // size relative to the largest section
  };
  constexpr std::array<Section, 5> sections{{{-.065f, .9f}, {-.045f, 1}, {.025f, 1}, {.08f, .72f}, {.09f, .3f}}};
  constexpr float halfWidth = .08f, heightAbove = .046f, heightBelow = .036f;                   // m
  const auto flattened = [](float v) { return std::copysign(std::pow(std::abs(v), .7f), v); };  // boxier than a circle
  std::vector<std::vector<Vector3>> rings;
  for (const Section& section : sections) {
    std::vector<Vector3> ring;
    for (int i = 0; i < mirrorSides; i++) {
      const float angle = i * 2 * Pi / mirrorSides, cosine = std::cos(angle), sine = std::sin(angle);
      const float height = sine < 0 ? heightBelow : heightAbove;
      ring.push_back({middle.x + flattened(cosine) * halfWidth * section.size, middle.y + flattened(sine) * height * section.size,
          middle.z + section.z});
    }
    rings.push_back(ring);
  }
  sheet.AddTube(rings, Finish::Paint, CarPart::Body, Crease{70});

  // Close both ends.
  const std::vector<Vector3>& back = rings.front();
  const std::vector<Vector3>& front = rings.back();
  for (int i = 1; i + 1 < mirrorSides; i++) sheet.AddTriangle(back[0], back[i + 1], back[i], {Finish::Glass});
  for (int i = 1; i + 1 < mirrorSides; i++) sheet.AddTriangle(front[0], front[i], front[i + 1], {Finish::Paint});
}

// Adds the right mirror. SheetMetal::Mirror adds the left one, as for all details.
void AddMirrors(CarShell& shell) {
  const float z = shell.shape.MirrorZ();
  const float onDoorX = shell.HalfWidth(z) - .09f;  // the door leans inwards here
  const float housingY = shell.shoulderHeight(z) + .075f;
  AddMirrorHousing(shell.sheet, {onDoorX + .10f, housingY, z});

  // The arm joins the housing to the foot, which stands on the door.
  const Vector3 arm(onDoorX, housingY - .045f, z), foot(onDoorX - .02f, housingY - .085f, z);
  shell.sheet.AddBlock(arm, {.14f, .03f, .05f}, .008f, Finish::Plastic);
  shell.sheet.AddBlock(foot, {.08f, .11f, .06f}, .008f, Finish::Plastic);
}

}  // namespace content
