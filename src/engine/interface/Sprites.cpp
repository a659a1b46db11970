#include "engine/interface/Sprites.h"
#include <charconv>
#include <map>
#include <mutex>
#include <unordered_map>
#include "engine/interface/Colors.h"

namespace engine {

static std::map<std::string, Sprites::Maker>& Families() {
  static std::map<std::string, Sprites::Maker> families;
  return families;
}

void Sprites::AddFamily(const std::string& family, Maker maker) { Families()[family] = maker; }

static std::map<std::string, std::string>& Aliases() {
  static std::map<std::string, std::string> names;
  return names;
}
void Sprites::AddAlias(const std::string& name, const std::string& sprite) { Aliases()[name] = sprite; }

// Takes a name such as "car/muscle12:D02030" apart, and lets its family make the sprite. Returns an empty one if the name is invalid.
static Sprite MakeSprite(const std::string& name) {
  const size_t slash = name.find('/');
  const size_t colon = std::min(name.find(':'), name.size());
  const auto family = Families().find(name.substr(0, slash));
  if (slash == name.npos || family == Families().end()) return {};
  const std::string kind = name.substr(slash + 1, colon - slash - 1);
  const size_t digits = kind.find_last_not_of("0123456789") + 1;  // where the number begins, if there is one
  const float number = digits < kind.size() ? std::strtof(&kind[digits], nullptr) : 0;
  Color color{0, 0, 0, 0};
  if (colon < name.size()) {
    const auto parsed = FindColor("#" + name.substr(colon + 1));
    if (!parsed) return {};
    color = *parsed;
  }
  return family->second(kind.substr(0, digits), number, color);
}

const Sprite* Sprites::Find(const std::string& name) {
  static std::recursive_mutex mutex;  // worker threads paint pictures, too
  const std::lock_guard lock(mutex);
  if (auto alias = Aliases().find(name); alias != Aliases().end()) return Find(alias->second);
  static std::unordered_map<std::string, Sprite> sprites;
  auto [entry, isNew] = sprites.try_emplace(name);
  Sprite& sprite = entry->second;  // keeps its address if the family's function looks up other sprites
  if (!isNew) return sprite.paint ? &sprite : nullptr;
  sprite = MakeSprite(name);
  return sprite.paint ? &sprite : nullptr;
}

Owned<Texture> Sprite::Rasterise(int width, int height, float scale) const {
  Drawing drawing(width, height, scale);
  paint(drawing);
  Owned<Texture> texture = Texture::Create(width, height);
  texture->wrap = TextureWrap::Clamp;
  for (int y = 0; y < height; ++y)
    for (int x = 0; x < width; ++x) {
      const Vector4 p = drawing.pixels[size_t(y * width + x)];  // premultiplied by alpha
      auto byte = [&](float v) { return uint32_t(std::lround(Clamp01(p.a > 0 ? v / p.a : 0) * 255)); };
      texture->At(x, height - 1 - y) =
          byte(p.r) | byte(p.g) << 8 | byte(p.b) << 16 | uint32_t(std::lround(Clamp01(p.a) * 255)) << 24;
    }
  return texture;
}

float HashedRandom(int seed, int n) {
  uint32_t x = uint32_t(seed) * 0x9E3779B9u + uint32_t(n) * 0x85EBCA6Bu + 0x165667B1u;
  for (int i = 0; i < 2; ++i) {
    x ^= x >> 16;
    x *= 0x7FEB352Du;
    x ^= x >> 15;
    x *= 0x846CA68Bu;
  }
  return float(x >> 16) / 65536;
}

// ---- shapes: white, to be tinted by the element that shows them

// These return an empty sprite if the kind isn't one of theirs.

static Sprite SlicedShape(std::string_view kind, float cornerSize) {
  const Color white;
  const float n = cornerSize;
  const auto sliced = [](float border, std::function<void(Drawing&)> paint) {
    return Sprite{Sprite::Sliced, {0, 0}, border, 1, std::move(paint)};
  };
  if (kind == "plain") return sliced(0, [=](Drawing& d) { d.Fill(Path::Rectangle(0, 0, d.width, d.height), white); });
  if (kind == "round") return sliced(n, [=](Drawing& d) { d.Fill(Path::Rectangle(0, 0, d.width, d.height, n), white); });
  if (kind == "top") return sliced(n, [=](Drawing& d) { d.Fill(Path::Rectangle(0, 0, d.width, d.height + n + 2, n), white); });
  if (kind == "cut") return sliced(n * 2, [=](Drawing& d) { d.Fill(Path::Cut(0, 0, d.width, d.height, n, n * 2), white); });
  if (kind == "frame")
    return sliced(n, [=](Drawing& d) { d.Outline(Path::Rectangle(1, 1, d.width - 2, d.height - 2, n - 1), 2, white); });
  if (kind == "rim")
    return sliced(n, [=](Drawing& d) { d.Outline(Path::Rectangle(3, 3, d.width - 6, d.height - 6, n - 3), 6, white); });
  if (kind == "cutframe")
    return sliced(n * 2, [=](Drawing& d) { d.Outline(Path::Cut(1, 1, d.width - 2, d.height - 2, n - 1, n * 2 - 1), 2, white); });
  if (kind == "glow")
    return sliced(n * 1.5f, [=](Drawing& d) {
      const float inset = n * .75f;
      d.Fill(Path::Rectangle(inset, inset, d.width - inset * 2, d.height - inset * 2, n * .3f), white, n * .42f);
    });
  return {};
}

static Sprite IconShape(std::string_view kind, float ringWidth) {
  const Color white, clear = white.Alpha(0);
  const auto icon = [](std::function<void(Drawing&)> paint) { return Sprite{Sprite::Icon, {64, 64}, 0, 1, std::move(paint)}; };
  if (kind == "ring") return icon([=](Drawing& d) { d.Outline(Path::Circle(32, 32, 31 - ringWidth / 2), ringWidth, white); });
  if (kind == "disc") return icon([=](Drawing& d) { d.Fill(Path::Circle(32, 32, 31), white); });
  if (kind == "halo")
    return icon([=](Drawing& d) { d.Fill(Path::Rectangle(0, 0, 64, 64), Paint::Around(white, clear, 32, 32, 32)); });
  if (kind == "rays")
    return icon([=](Drawing& d) {
      constexpr int count = 14;
      const auto rimPoint = [](float angle) { return Vector2(32 + 32 * std::sin(angle), 32 - 32 * std::cos(angle)); };
      for (int i = 0; i < count; ++i) {
        const float angle = 2 * Pi * float(i) / count;
        d.Fill(Path::Polygon({{32, 32}, rimPoint(angle - .1f), rimPoint(angle + .1f)}), Paint::Around(white, clear, 32, 32, 32));
      }
    });
  return {};
}

static Sprite FreeShape(std::string_view kind) {
  const Color white, clear = white.Alpha(0);
  // Along the axis on which the colour stays the same, 2 pixels suffice.
  const auto fadeDown = [](Color top, Color bottom) {
    return Sprite{Sprite::Free, {2, 0}, 0, 1,
        [=](Drawing& d) { d.Fill(Path::Rectangle(0, 0, d.width, d.height), Paint::Down(top, bottom, 0, d.height)); }};
  };
  const auto fadeAcross = [](Color left, Color right) {
    return Sprite{Sprite::Free, {0, 2}, 0, 1,
        [=](Drawing& d) { d.Fill(Path::Rectangle(0, 0, d.width, d.height), Paint::Across(left, right, 0, d.width)); }};
  };
  if (kind == "fade-up") return fadeDown(clear, white);
  if (kind == "fade-down") return fadeDown(white, clear);
  if (kind == "fade-right") return fadeAcross(clear, white);
  if (kind == "fade-left") return fadeAcross(white, clear);
  if (kind == "slope")
    return {Sprite::Free, {0, 0}, 0, 1, [=](Drawing& d) {
              const float inset = d.height / 2;
              d.Fill(Path::Polygon({{inset, 0}, {d.width, 0}, {d.width - inset, d.height}, {0, d.height}}), white);
            }};
  return {};
}

// size: of the corners in units; of a ring: its thickness
static Sprite Shape(std::string_view kind, float size, Color) {
  if (Sprite sliced = SlicedShape(kind, size); sliced.paint) return sliced;
  if (Sprite icon = IconShape(kind, size); icon.paint) return icon;
  return FreeShape(kind);
}

static const SpriteFamily shapeFamily("shape", &Shape);

}  // namespace engine
