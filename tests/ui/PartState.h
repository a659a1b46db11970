#pragma once
#include <algorithm>
#include <cmath>
#include <cstdio>
#include <string>
#include <vector>
#include "engine/interface/Graphics.h"
#include "engine/interface/ParticleImage.h"

// What a part of the screen looks like at one moment. MotionRecorder observes each part every tenth of a second.
struct PartState {
  // The opacity as MotionRecorder writes it: a digit from 1 to 9 (opaque), or one of these characters
  static constexpr char parentHidden = ' ';
  static constexpr char invisible = '.';
  static constexpr char particles = '*';  // visible particles, whatever their opacity
  char opacity = parentHidden;

  // The following values are unknown while the part's parent is hidden. Position and size are in units of the interface.
  engine::Vector2 position;  // of the part's centre, in its parent
  engine::Vector2 size;      // size of the part; for a text, that of its font, since the area around the text isn't visible
  engine::Vector2 scale;     // percent
  float angle = 0;           // degrees
  float fill = 1;            // fraction
  std::string content;       // a text in quotation marks, or the name of a picture
  std::string color;         // "" if the part has no graphic of its own

  bool IsKnown() const { return opacity != parentHidden; }
  bool IsVisible() const { return IsKnown() && opacity != invisible; }

  PartState() = default;  // the state of a part whose parent is hidden
  explicit PartState(engine::RectTransform& rect) {
    using namespace engine;
    position = Vector2(rect.LocalPosition()) + rect.Rect().Center();
    size = rect.Size();
    scale = Vector2(rect.LocalScale()) * 100.f;
    angle = rect.Angle();

    Graphic* const graphic = rect.parts.graphic && rect.parts.graphic->IsEnabled() ? rect.parts.graphic : nullptr;
    opacity = OpacityOf(rect, graphic);
    if (!graphic) return;
    color = Hex(graphic->GetColor() * graphic->Multiplier());
    DescribeContent(*graphic);
  }

 private:
  static char OpacityOf(engine::RectTransform& rect, engine::Graphic* graphic) {
    if (!rect.object->IsSwitchedOn()) return invisible;
    float alpha = rect.parts.group && rect.parts.group->IsEnabled() ? rect.parts.group->Alpha() : 1;
    if (graphic) alpha *= (graphic->GetColor() * graphic->Multiplier()).a;
    const int digit = std::min(int(std::lround(alpha * 9)), 9);
    if (digit <= 0) return invisible;

    auto* const particleImage = dynamic_cast<engine::ParticleImage*>(graphic);
    if (!particleImage) return char('0' + digit);
    const bool hasParticles = particleImage->System() && particleImage->System()->Count() > 0;
    return hasParticles ? particles : invisible;
  }

  void DescribeContent(engine::Graphic& graphic) {
    using namespace engine;
    if (dynamic_cast<ParticleImage*>(&graphic)) return;
    if (auto* label = dynamic_cast<TextLabel*>(&graphic)) {
      content = label->Text().empty() ? "" : '"' + label->Text() + '"';
      std::ranges::replace(content, '\n', '/');
      size = Vector2(label->FontSize());
    } else if (auto* image = dynamic_cast<Image*>(&graphic)) {
      content = image->Sprite().starts_with("shape/") ? "" : image->Sprite();
      fill = image->FillAmount();
    } else if (auto* rawImage = dynamic_cast<RawImage*>(&graphic)) {
      if (rawImage->GetTexture()) content = rawImage->GetTexture()->name;
    }
  }

  static std::string Hex(engine::Color color) {  // "#FA0"
    char text[8];
    const auto digit = [](float channel) { return unsigned(std::clamp(int(std::lround(channel * 15)), 0, 15)); };
    std::snprintf(text, sizeof text, "#%X%X%X", digit(color.r), digit(color.g), digit(color.b));
    return text;
  }
};

using PartStates = std::vector<PartState>;  // one for each tenth of a second
