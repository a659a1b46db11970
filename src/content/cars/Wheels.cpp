#include "content/cars/SheetMetal.h"

namespace content {
namespace {
struct RimFamily {
  int spokes;
  float root, tip;  // half widths of a spoke
  float fork;       // radians between the two arms of a forked spoke, 0: one arm
  float twist;      // radians that the tip runs ahead of the root
  float dish;       // how deep the hub lies behind the outer lip
  float lip;        // width of the polished outer lip
  bool disc;        // a closed plate with holes instead of spokes
  float radius = 0.418f;
};

const RimFamily families[rimFamilyCount] = {{5, .050f, .036f, 0, 0, .045f, .018f, false},  // five
    {10, .024f, .017f, 0, 0, .030f, .015f, false},                                         // ten
    {5, .045f, .020f, .34f, 0, .050f, .014f, false},                                       // forked five
    {7, .040f, .026f, 0, .35f, .035f, .016f, false},                                       // turbine
    {5, .070f, .030f, 0, 0, .090f, .050f, false, .375f},                                   // deep five
    {6, .045f, .045f, 0, 0, .020f, .020f, false},                                          // six blocks
    {10, .022f, .016f, .30f, 0, .060f, .030f, false},                                      // lattice
    {3, .060f, .034f, .52f, 0, .030f, .014f, false},                                       // three forks
    {8, .060f, .060f, 0, 0, .010f, .030f, true, .345f},                                    // steel disc
    {14, .014f, .014f, 0, .12f, .045f, .014f, false, .385f},                               // many fine
    {5, .036f, .028f, .26f, .16f, .040f, .012f, false},                                    // swept forks
    {20, .008f, .008f, 0, .25f, .070f, .036f, false, .35f}};                               // wires

const int roundSteps = 28;
constexpr float tyreHole = .413f;  // radius of the largest rims; on smaller rims the tyre's side continues inwards

// Adds a surface of revolution. Points are (radius, y), listed so that the faces look outwards.
void AddRevolved(SheetMetal& sheet, const std::vector<Vector2>& profile, Finish finish, int steps = roundSteps) {
  std::vector<std::vector<Vector3>> rings;
  for (Vector2 point : profile) {
    std::vector<Vector3> ring;
    for (int i = 0; i < steps; i++) {
      float angle = -i * 2 * Pi / steps;
      ring.push_back({std::cos(angle) * point.x, point.y, std::sin(angle) * point.x});
    }
    rings.push_back(ring);
  }
  sheet.AddLoft(rings, /*closed=*/true, finish);
}

// Adds one spoke with bevelled flanks. r, w, y: radius, half width and height at the hub (0) and at the lip (1).
void AddSpoke(
    SheetMetal& sheet, float fromAngle, float toAngle, float r0, float r1, float w0, float w1, float y0, float y1, Finish finish) {
  std::vector<std::vector<Vector3>> rings;
  int steps = w0 < 0.015f ? 1 : 2;  // thin arms look straight anyway
  for (int k = 0; k <= steps; k++) {
    float t = float(k) / steps;
    float radius = LerpUnclamped(r0, r1, t);
    float angle = LerpUnclamped(fromAngle, toAngle, t);
    float halfWidth = LerpUnclamped(w0, w1, t);
    float y = LerpUnclamped(y0, y1, t * t * (3 - 2 * t)) + 0.012f * (1 - t) * t;
    Vector3 radial(std::cos(angle), 0, std::sin(angle)), tangent(-radial.z, 0, radial.x);
    auto pointAt = [&](float x, float h) { return radial * radius + tangent * x + Vector3(0, y + h, 0); };
    rings.push_back({pointAt(-halfWidth * 1.25f, -0.07f), pointAt(-halfWidth, -0.008f), pointAt(-halfWidth * 0.7f, 0),
        pointAt(halfWidth * 0.7f, 0), pointAt(halfWidth, -0.008f), pointAt(halfWidth * 1.25f, -0.07f)});
  }
  sheet.AddLoft(rings, /*closed=*/false, finish);
}
}  // namespace

std::vector<CarPiece> MakeRim(int family, float minEdge) {
  const RimFamily& rim = families[family % rimFamilyCount];
  SheetMetal sheet;
  const float radius = rim.radius, face = 0.165f, inner = radius - std::max(rim.lip, minEdge);
  AddRevolved(sheet,
      {{radius + 0.004f, face - 0.01f}, {radius, face}, {radius - 0.012f, face}, {inner, face - 0.014f},
          {inner - 0.008f, face - 0.05f - rim.dish * 0.4f}},
      Finish::RimEdge);
  // Background of the spokes.
  AddRevolved(sheet, {{inner - 0.008f, face - 0.05f - rim.dish * 0.4f}, {inner - 0.03f, -0.12f}}, Finish::RimDark);
  if (radius < tyreHole) AddRevolved(sheet, {{tyreHole + .002f, .184f}, {radius + .004f, face - .006f}}, Finish::Tyre);
  float hub = face - 0.02f - rim.dish, step = 2 * Pi / rim.spokes;
  if (rim.disc) {
    AddRevolved(sheet,
        {{inner, face - 0.05f}, {0.24f, face - 0.028f}, {0.17f, face - 0.03f}, {0.13f, face - 0.05f}, {0, face - 0.05f}},
        Finish::Rim);
    for (int i = 0; i < rim.spokes; i++) {
      float angle = i * step;
      Vector3 centre(std::cos(angle) * 0.27f, face - 0.028f, std::sin(angle) * 0.27f);
      for (int k = 0; k < 8; k++) {
        float b0 = k * Pi / 4, b1 = (k + 1) * Pi / 4;
        sheet.Add(centre, centre + Vector3(std::cos(b1), 0, std::sin(b1)) * 0.035f,
            centre + Vector3(std::cos(b0), 0, std::sin(b0)) * 0.035f, Finish::Gap);
      }
    }
  } else
    for (int i = 0; i < rim.spokes; i++) {
      float angle = i * step + Pi / 2, end = inner + 0.004f;
      if (rim.fork > 0)
        for (float arm : {-0.5f, 0.5f})
          AddSpoke(sheet, angle + arm * rim.fork * 0.25f, angle + arm * rim.fork + rim.twist, 0.05f, end, rim.root * 0.6f, rim.tip,
              hub, face - 0.022f, Finish::Rim);
      else AddSpoke(sheet, angle, angle + rim.twist, 0.05f, end, rim.root, rim.tip, hub, face - 0.022f, Finish::Rim);
    }
  AddRevolved(sheet,
      {{0.085f, hub - 0.06f}, {0.085f, hub - 0.002f}, {0.075f, hub + 0.008f}, {0.040f, hub + 0.009f}, {0, hub + 0.020f}},
      Finish::Rim, 10);
  for (int i = 0; i < 5; i++) {
    float angle = i * 2 * Pi / 5 + 0.3f;
    Vector3 centre(std::cos(angle) * 0.061f, hub + 0.0125f, std::sin(angle) * 0.061f), x(0.007f, 0, 0), z(0, 0, 0.007f);
    sheet.AddQuad(centre - x - z, centre - x + z, centre + x + z, centre + x - z, Finish::RimDark);
  }
  // Brake disc and the dark well behind it
  AddRevolved(sheet, {{rim.radius * .68f, 0.0f}, {rim.radius * .68f, 0.03f}, {0, 0.03f}}, Finish::Disc, 18);
  AddRevolved(sheet, {{rim.radius - 0.04f, -0.10f}, {0, -0.10f}}, Finish::Gap, 12);
  AddRevolved(sheet, {{0, -0.17f}, {rim.radius + 0.01f, -0.17f}}, Finish::Gap, 12);
  for (int i = 0; i < 4; i++) {
    float startAngle = 0.15f + i * 0.22f, endAngle = startAngle + 0.22f;
    auto pointAt = [](float r, float t, float y) { return Vector3(std::cos(t) * r, y, std::sin(t) * r); };
    sheet.AddQuad(pointAt(rim.radius * .5f, startAngle, 0.05f), pointAt(rim.radius * .5f, endAngle, 0.05f),
        pointAt(rim.radius * .73f, endAngle, 0.05f), pointAt(rim.radius * .73f, startAngle, 0.05f), Finish::Caliper);
  }
  sheet.Simplify(/*error=*/0.003f);
  return MakePieces(sheet);
}

std::vector<CarPiece> MakeTyre(bool whiteWall) {
  SheetMetal sheet;
  constexpr float holeRadius = tyreHole;
  AddRevolved(sheet,
      {{holeRadius, -0.185f}, {0.482f, -0.19f}, {0.5f, -0.16f}, {0.5f, 0.16f}, {0.482f, 0.19f},
          {LerpUnclamped(holeRadius, .5f, .5f), 0.20f}, {holeRadius, 0.185f}, {holeRadius - 0.02f, 0.165f}},
      Finish::Tyre, 32);
  if (whiteWall)
    AddRevolved(sheet,
        {{LerpUnclamped(holeRadius, .5f, .62f), 0.204f}, {LerpUnclamped(holeRadius, .5f, .5f), 0.206f},
            {LerpUnclamped(holeRadius, .5f, .12f), 0.196f}},
        Finish::WhiteWall, 28);
  return MakePieces(sheet);
}
}  // namespace content
