#pragma once
#include <optional>
#include <string>
#include <vector>
#include "engine/core/Colour.h"
#include "engine/interface/Geometry.h"
#include "engine/text/Fonts.h"

namespace engine {

ENUM(eLetters, AsWritten, Upper, Lower);

// How a text is set. Lengths in units.
struct TextStyle {
  eFont font = eFont::Body;
  float size = 32;
  float smallest = 0;        // above 0: shrinks down to this until it fits
  float lineHeight = 1.25f;  // share of the size
  float spacing = 0;         // between characters, share of the size
  bool bold = false;
  eLetters letters = eLetters::AsWritten;
  bool wraps = true, tags = true;
  Vector2 align{0, 1};  // 0 to 1; left and bottom are 0
  bool operator==(const TextStyle&) const = default;
};

// A text with its tags read, shaped and broken into lines. The first line's capitals touch the top edge and the last
// line stands on the bottom edge, so that gaps around texts are what they look like. Positions from the top left, y up.
class RichText {
 public:
  struct Glyph {
    const Font* font;
    uint32_t index;
    Vector2 at;  // of the pen
    float size;
    std::optional<Colour> colour;
    std::string sprite;  // drawn in place of a glyph, in a square of `size` above `at`
    int character;
  };
  struct Link {
    std::string id;  // a box for each line it covers
    std::vector<Box> boxes;
  };
  std::vector<Glyph> glyphs;
  std::vector<Box> characters;  // without the tags; line breaks have an empty one
  std::vector<Link> links;
  std::vector<std::pair<Box, std::optional<Colour>>> underlines;
  Vector2 size{0};     // from the first line's capitals to the last line's feet
  Box ink;             // all that is drawn, accents and tails too
  float fontSize = 0;  // after shrinking
  int lines = 0;
  bool fits = true;

  static RichText Lay(const std::string& text, const TextStyle& style, Vector2 room);

  static std::string language;  // "en", "ja", "zh", "zt" …: for shapes and line breaks
};

}  // namespace engine
