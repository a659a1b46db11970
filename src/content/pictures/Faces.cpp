#include "content/pictures/Faces.h"
#include <algorithm>
#include <cmath>
#include "engine/core/Random.h"

using namespace engine;

namespace content::faces {

Expression ExpressionOf(std::string_view mood) {
  struct Mood {
    std::string_view name;
    Expression expression;
  };
  static constexpr Mood moods[] = {
      {"Glad",
          {.innerBrow = -3,
              .outerBrow = 1,
              .eyeOpening = .9f,
              .raisedCheeks = .8f,
              .smile = 11,
              .mouthOpening = 5,
              .leanDegrees = -3}},
      {"Sly",
          {.innerBrow = 3,
              .raisedBrow = 8,
              .eyeOpening = .78f,
              .raisedCheeks = .5f,
              .smile = 7,
              .mouthSlant = 5,
              .leanDegrees = -4,
              .gaze = {-4, -1}}},
      {"Grave", {.innerBrow = 9, .outerBrow = -3, .eyeOpening = .72f, .raisedCheeks = .3f, .smile = -5, .leanDegrees = 2}},
      {"Startled", {.innerBrow = -7, .outerBrow = -4, .eyeOpening = 1.3f, .smile = -3, .mouthOpening = 13, .leanDegrees = -1}},
      {"Asking", {.innerBrow = 4, .raisedBrow = 11, .eyeOpening = .9f, .smile = 3, .leanDegrees = -6, .gaze = {-3, -3}}},
      {"Sorry", {.innerBrow = -8, .outerBrow = 5, .eyeOpening = .75f, .smile = -6, .leanDegrees = 5, .gaze = {-1, 1.5f}}},
  };
  const auto* found = std::ranges::find_if(moods, [&](const Mood& known) { return mood.starts_with(known.name); });
  Expression expression = found == std::end(moods) ? Expression{.smile = 1} : found->expression;
  if (mood.ends_with("_Blinks")) expression.eyeOpening = 0;
  if (mood.ends_with("_Talks")) {
    const bool isWideOpen = expression.mouthOpening > 8;
    expression.mouthOpening += isWideOpen ? -7.f : 8.f;  // nearly closes a wide open mouth, and opens others
    expression.innerBrow -= 2;
  }
  return expression;
}

Affine HeadTransform(const Expression& expression, float scale) {
  constexpr Vector2 neck{200, 304};
  const float angle = glm::radians(expression.leanDegrees);
  const float cosine = std::cos(angle) * scale, sine = std::sin(angle) * scale;
  Affine transform({cosine, sine}, {-sine, cosine}, {0, 0});
  transform.origin = neck - transform(neck);
  return transform;
}

void PaintShadow(Drawing& d, const Path& torso) {
  const Path shadow = Path::Polygon({{146, 306}, {262, 306}, {272, 336}, {228, 384}, {176, 350}});
  d.Clip(torso);
  d.Fill(shadow, Color::Hex(0x0A0E1A, .4f), /*blur=*/5);
  d.Clip({});
}

void PaintHair(Drawing& d, const Path& shape, Color hair, Vector2 parting) {
  d.Fill(shape, Paint::Across(hair.Lighter(.18f), hair.Darker(.32f), 110, 300));

  // The strands are triangles around the parting, alternately dark and light, with gaps between them.
  constexpr int strands = 22;
  constexpr float length = 400;                              // beyond the end of all hair, which clips the strands
  constexpr float spacing = glm::two_pi<float>() / strands;  // radians
  const auto endAt = [&](float angle) { return parting + length * Vector2(std::cos(angle), std::sin(angle)); };
  d.Clip(shape);
  for (int i = 0; i < strands; ++i) {
    const float from = (float(i) + .5f * HashedRandom(i, 1)) * spacing;
    const float to = from + spacing * (.35f + .4f * HashedRandom(i, 2));
    const Color shade = i % 2 ? hair.Darker(.5f).TimesAlpha(.4f) : hair.Lighter(.4f).TimesAlpha(.32f);
    d.Fill(Path::Polygon({parting, endAt(from), endAt(to)}), shade);
  }
  d.Clip({});
}

void LightEdges(Drawing& d) {
  constexpr Vector2 offset{5, -3};  // units towards the light, which comes from the right and from above
  constexpr float strength = .6f;
  const Color color = Color::Hex(0x9CC8FF);
  const Vector4 light(color.r, color.g, color.b, 1);  // opaque; below, it gets the opacity of each pixel
  const int dx = std::lround(offset.x * d.scale), dy = std::lround(offset.y * d.scale);
  std::vector<float> alphas(d.pixels.size());
  std::ranges::transform(d.pixels, alphas.begin(), &Vector4::a);
  const auto alphaAt = [&](int x, int y) {
    const bool isWithin = x < d.pixelWidth && y >= 0;  // towards the light, only the right and the upper edge can be crossed
    return isWithin ? alphas[size_t(y * d.pixelWidth + x)] : 0;
  };

  // A pixel is lit as far as the picture is more transparent on its side towards the light.
  for (int y = 0; y < d.pixelHeight; ++y)
    for (int x = 0; x < d.pixelWidth; ++x) {
      Vector4& pixel = d.pixels[size_t(y * d.pixelWidth + x)];
      const float amount = strength * std::max(pixel.a - alphaAt(x + dx, y + dy), 0.f);
      pixel += (light * pixel.a - pixel) * amount;  // colours are multiplied by their opacity
    }
}

void PaintFrame(Drawing& d, Color color) {
  const Path frame = Path::Rectangle(0, 0, 320, 320, 50);
  Drawing background(d.pixelWidth, d.pixelHeight, d.scale);
  const Vector2 topLeft(20, 0), bottomRight(300, 320);
  background.Fill(frame, Paint{color.Lighter(.3f), color.Darker(.45f), topLeft, bottomRight});
  for (size_t i = 0; i < d.pixels.size(); ++i) d.pixels[i] += background.pixels[i] * (1 - d.pixels[i].a);  // behind the head
  d.EraseOutside(frame);
}

}  // namespace content::faces
