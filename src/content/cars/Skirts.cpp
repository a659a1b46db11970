// Trim along the lower edge of the body: the lip below the nose, and the side skirts. Only the right half is built;
// SheetMetal::Mirror adds the left half.
#include "content/cars/Skirts.h"
#include <algorithm>
#include "content/cars/CarDetails.h"

namespace content {

// Returns points from the skirt's upper edge, which lies inside the car's skin, over a bevelled outer edge, to the lower edge below
// the car.
static std::vector<Vector3> SkirtSection(const CarShell& shell, size_t column, const Skirt& skirt) {
  constexpr float bevel = .01f, upperSunkIn = .12f, lowerSunkIn = .14f, slope = .015f;  // m
  const Vector2 edge = shell.outline[column], outward = shell.outlineNormals[column];   // x and z
  const float bottom = shell.BottomHeight(edge.y) - skirt.drop;
  const auto pointAt = [&](float distance, float height) {
    const Vector2 point = edge + outward * distance;
    const float x = std::max(point.x, .0f);  // near the car's middle, moving inwards would lead to its other side
    return Vector3(x, bottom + height, point.y);
  };
  return {
      pointAt(-upperSunkIn, skirt.thickness + slope),
      pointAt(skirt.depth - bevel, skirt.thickness),
      pointAt(skirt.depth, skirt.thickness * .5f),
      pointAt(skirt.depth - bevel, 0),
      pointAt(-lowerSunkIn, 0),
  };
}

void AddSkirt(CarShell& shell, CarMeasures::ColumnRange columns, const Skirt& skirt, CarPart part) {
  Skirt taperedEnd = skirt;
  taperedEnd.depth *= .3f;
  SheetMetal::Lines sections;
  for (size_t i = columns.first; i <= columns.last; i++) {
    const bool isInMiddle = i == 0;  // the mirrored left half continues here, so this end isn't tapered
    const bool isEnd = (i == columns.first && !isInMiddle) || i == columns.last;
    sections.push_back(SkirtSection(shell, i, isEnd ? taperedEnd : skirt));
  }
  shell.sheet.AddLoft(sections, skirt.finish, part);
}

// ---- the skirts of a car

static constexpr Finish skirtFinish = Finish::Underbody;  // a shiny finish looks torn in small pictures

static bool IsSporty(const CarShape& shape) { return shape.side == SideLine::Modern || shape.side == SideLine::Wasp; }

// Returns the last column of the outline that trim of the nose may reach.
static size_t LastNoseColumn(const CarShell& shell) {
  return shell.ColumnsBetween(shell.nose, shell.AheadOfFrontArch(clearOfArch)).last;
}

// Adds the lip below the nose, or a splitter in its place.
static void AddLip(CarShell& shell) {
  constexpr float sportyDepth = .035f;
  constexpr float plainDepth = sportyDepth - .045f;  // ends behind the body's edge, and only closes the gap to the floor
  const Skirt splitter{.depth = .085f, .thickness = .022f, .drop = 0, .finish = skirtFinish};
  const Skirt lip{
      .depth = IsSporty(shell.shape) ? sportyDepth : plainDepth, .thickness = .022f, .drop = .012f, .finish = skirtFinish};
  const bool hasSplitter = shell.shape.noseTrim == NoseTrim::Splitter;
  AddSkirt(shell, {0, LastNoseColumn(shell)}, hasSplitter ? splitter : lip, CarPart::Front);
}

// Adds a blade at the corner of the nose, which rises and widens towards the wheel. heightFraction: of the front face, at its start
static void AddNoseBlade(CarShell& shell, float heightFraction) {
  constexpr size_t first = 5;                             // the blade begins at this column of the outline, beside the grille
  constexpr float sunkIn = .03f;                          // m by which it reaches into the skin
  constexpr float startWidth = .02f, addedWidth = .055f;  // m
  constexpr float rise = .05f;                            // m
  const Vector3 thickness(0, .012f, 0);
  const size_t last = LastNoseColumn(shell);

  SheetMetal::Lines sections;
  for (size_t i = first; i <= last; i++) {
    const float progress = float(i - first) / float(std::max<size_t>(last - first, 1));
    const float y = shell.PointOnFace(Face::Front, 0, heightFraction).y + rise * progress;
    const float width = startWidth + addedWidth * progress;
    const Vector3 skin = shell.FlankPoint(i, y), outward(shell.outlineNormals[i].x, 0, shell.outlineNormals[i].y);
    const Vector3 inner = skin - outward * sunkIn, outer = skin + outward * width;
    sections.push_back({inner + thickness, outer + thickness, outer, inner});
  }
  shell.sheet.AddLoft(sections, Finish::Carbon, CarPart::Front);
}

static void AddSideSkirt(CarShell& shell) {
  constexpr float minDepth = .02f;  // m; smaller skirts are left out, except on sporty cars
  const float depth = shell.shape.skirt;
  if (!IsSporty(shell.shape) && depth <= minDepth) return;
  const auto columns = shell.ColumnsBetween(shell.BehindFrontArch(clearOfArch), shell.AheadOfRearArch(clearOfArch));
  AddSkirt(shell, columns, {.depth = depth, .thickness = .03f, .drop = .01f, .finish = skirtFinish}, CarPart::Side);
}

void AddSkirts(CarShell& shell) {
  AddLip(shell);
  if (shell.shape.noseTrim == NoseTrim::Blades)
    for (float heightFraction : {.20f, .38f}) AddNoseBlade(shell, heightFraction);
  AddSideSkirt(shell);
}

}  // namespace content
