#include "engine/interface/Sprites.h"
#include <cmath>
#include <cstdlib>
#include <map>
#include <mutex>
#include <unordered_map>
#include "engine/interface/Colors.h"

namespace engine {

// ---- names

using MakerOfFamily = std::function<Sprite(const std::string& name)>;  // name: what follows the slash

static std::map<std::string, MakerOfFamily>& Families() {
  static std::map<std::string, MakerOfFamily> families;
  return families;
}

static std::map<std::string, std::string>& Aliases() {
  static std::map<std::string, std::string> names;
  return names;
}

// Takes a name such as "muscle12:D02030" apart, and lets its family make the sprite. Returns an empty sprite if the colour is
// invalid.
static Sprite MakeFromParts(SpriteFamily::Maker maker, const std::string& name) {
  const size_t colon = std::min(name.find(':'), name.size());
  const std::string kind = name.substr(0, colon);
  const size_t numberStart = kind.find_last_not_of("0123456789") + 1;  // kind.size() if there is no number
  const float number = numberStart < kind.size() ? std::strtof(&kind[numberStart], nullptr) : 0;
  Color color{0, 0, 0, 0};
  if (colon < name.size()) {
    const auto parsed = FindColor("#" + name.substr(colon + 1));
    if (!parsed) return {};
    color = *parsed;
  }
  return maker(kind.substr(0, numberStart), number, color);
}

SpriteFamily::SpriteFamily(const std::string& family, Maker maker) {
  Families()[family] = [maker](const std::string& name) { return MakeFromParts(maker, name); };
}
SpriteFamily::SpriteFamily(const std::string& family, MakerById maker) { Families()[family] = maker; }

void Sprites::AddAlias(const std::string& name, const std::string& sprite) { Aliases()[name] = sprite; }

static Sprite MakeSprite(const std::string& name) {
  const size_t slash = name.find('/');
  if (slash == name.npos) return {};
  const auto family = Families().find(name.substr(0, slash));
  return family == Families().end() ? Sprite{} : family->second(name.substr(slash + 1));
}

const Sprite* Sprites::Find(const std::string& name) {
  // Worker threads paint pictures, too. Recursive, since the function that makes a sprite may look up others.
  static std::recursive_mutex mutex;
  const std::lock_guard lock(mutex);
  if (auto alias = Aliases().find(name); alias != Aliases().end()) return Find(alias->second);

  static std::unordered_map<std::string, Sprite> sprites;  // by name; a sprite without `paint` marks an unknown name
  const auto [entry, isNew] = sprites.try_emplace(name);
  Sprite& sprite = entry->second;  // keeps its address when further sprites are added
  if (isNew) sprite = MakeSprite(name);
  return sprite.paint ? &sprite : nullptr;
}

// ---- painting

// Converts a colour that is multiplied by alpha to the format of textures.
static uint32_t UnmultipliedPixel(const Vector4& color) {
  const auto byte = [](float value) { return uint32_t(std::lround(Clamp01(value) * 255)); };
  const auto channel = [&](float value) { return byte(color.a > 0 ? value / color.a : 0); };
  return channel(color.r) | channel(color.g) << 8 | channel(color.b) << 16 | byte(color.a) << 24;
}

Owned<Texture> Sprite::Rasterize(int width, int height, float scale) const {
  Drawing drawing(width, height, scale);
  paint(drawing);
  Owned<Texture> texture = Texture::Create(width, height);
  texture->wrap = TextureWrap::Clamp;
  for (int y = 0; y < height; ++y)
    for (int x = 0; x < width; ++x)  // a drawing begins with its top row, a texture with the bottom row
      texture->At(x, height - 1 - y) = UnmultipliedPixel(drawing.pixels[size_t(y * width + x)]);
  return texture;
}

}  // namespace engine
