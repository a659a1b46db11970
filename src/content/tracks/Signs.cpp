// The texts of signs beside and over the road. They are drawn onto one texture with soft edges, which the shader sharpens at any
// distance.
#include "content/tracks/Signs.h"
#include "content/pictures/Lettering.h"
#include "engine/interface/Sprites.h"
#include "engine/render/DeferredTexture.h"
#include "engine/render/Material.h"
#include "engine/storage/ResourceMaker.h"
#include "engine/storage/Resources.h"

namespace content {
namespace {

struct SignText {
  const char *first, *second;
  const char* picture = nullptr;  // a sprite that appears as a white silhouette beside the text
};
constexpr SignText exits[] = {{"DOWNTOWN", "1 MILE"}, {"HARBOR", "EXIT 12"}, {"AIRPORT", "2 MILES"}, {"RIVERSIDE", "EXIT 7"},
    {"CANYON RD", "EXIT 31"}, {"NORTH PIER", "3 MILES"}, {"STADIUM", "NEXT EXIT"}, {"DESERT", "ALL LANES"}};
constexpr SignText adverts[] = {{"GRIP", "TIRES THAT BITE", "icon/wheel"}, {"BOOST COLA", "STAY AWAKE"},
    {"RADIO VEXA", "98.7 ALL NIGHT"}, {"CANYON DINER", "LAST ONE FOR 40 MILES"}, {"LOU", "FIXES ANYTHING", "icon/repair"},
    {"KEYS", "WHILE YOU WAIT", "icon/key"}, {"MOTEL", "ROOMS BY THE LAP", "icon/heart"}, {"LATE", "WATCHES THAT LIE", "icon/clock"},
    {"HOT NOODLES", "EAT AT ANY SPEED"}, {"SMILE", "CAMERA AHEAD", "icon/camera"}, {"WASH", "EVEN FOR WRECKS", "icon/car"},
    {"OCEAN FM", "WAVES ALL DAY"}, {"CRASH AND SONS", "LAWYERS SINCE 1982"}, {"GYM", "SECOND IS LAST", "icon/cup"},
    {"GEARS", "ALL SIX OF THEM", "icon/gear"}, {"BLUE WHALE", "FISH AND FUEL"}};
constexpr SignText tunnels[] = {  // in the order of Area
    {"RIVER"}, {"DOCKS"}, {"DOWNTOWN"}, {"FREEWAY"}, {"INDUSTRY"}, {"QUARRY"}, {"SKYWAY"}, {"TUNNEL"}, {"SUMMIT"}, {"BUNKER"},
    {"MINE"}, {"ICE FIELD"}};
static_assert(std::size(tunnels) == size_t(Area::Count));

// All boards of a kind have the same size; the texture holds four side by side.
constexpr int boardsPerRow = 4, boardWidth = 256;  // pixels
struct BoardKind {
  std::span<const SignText> texts;
  int height;  // pixels
};
constexpr int advertHeight = 108;
constexpr BoardKind kinds[] = {{exits, 130}, {adverts, advertHeight}, {tunnels, 48}};  // in the order of Board
constexpr int sheetHeight = 1024;                                                      // a power of two, as graphics drivers prefer
constexpr int maxPerKind = 100;  // SignBrush puts kind and text into one number: kind * maxPerKind + text
constexpr float blur = 1.5f;     // pixels; softens all edges

// Returns the upper edge of a board on the texture.
constexpr int TopOf(int kind, int index) {
  int top = 0;
  for (int previous = 0; previous < kind; ++previous) {
    const int rows = int(kinds[previous].texts.size()) / boardsPerRow;
    top += rows * kinds[previous].height;
  }
  return top + index / boardsPerRow * kinds[kind].height;
}

static_assert(
    [] {
      for (const BoardKind& kind : kinds)
        if (kind.texts.size() % boardsPerRow != 0 || kind.texts.size() > maxPerKind) return false;
      return TopOf(int(std::size(kinds)) - 1, int(std::size(tunnels))) <= sheetHeight;
    }(),
    "all rows are full, and all boards fit onto the texture");

// Writes a line of text on a sign. maxWidth, height: of the line, in pixels
void WriteLine(Drawing& d, const char* line, Vector2 center, float maxWidth, float height) {
  Lettering letters{.size = height / Lettering::letterHeight, .thickness = 2.8f, .space = 4.5f, .blur = blur};
  letters.size *= std::min(1.f, maxWidth / letters.Width(line));
  letters.Write(d, line, center - Vector2(letters.Width(line), letters.size * Lettering::letterHeight) / 2.f, Color(1, 1, 1));
}

void DrawSilhouette(Drawing& d, const char* name, Vector2 topLeft, float size) {
  const Sprite& sprite = *Sprites::Find(name);
  const float scale = size / sprite.size.y;
  d.transform = Affine({scale, 0}, {0, scale}, topLeft);
  sprite.paint(d);
  d.transform = Affine();
}

// Draws the board of a sign with its text. All numbers are pixels within the board.
void DrawBoard(Drawing& d, Board board, const SignText& text, Vector2 topLeft) {
  constexpr float lineWidth = 214;  // the margins on both sides stay free
  const float middle = topLeft.x + boardWidth / 2;
  switch (board) {
    case Board::Exit: {
      WriteLine(d, text.first, {middle, topLeft.y + 42}, lineWidth, 32);
      WriteLine(d, text.second, {middle - 26, topLeft.y + 94}, 150, 26);  // beside an arrow
      const Vector2 arrow(topLeft.x + 212, topLeft.y + 92);
      d.Fill(Path::Polygon({arrow + Vector2(-5, -20), arrow + Vector2(5, -20), arrow + Vector2(5, 2), arrow + Vector2(17, 2),
                 arrow + Vector2(0, 21), arrow + Vector2(-17, 2), arrow + Vector2(-5, 2)}),
          Color(1, 1, 1), blur);
      break;
    }
    case Board::Advert: {
      constexpr float picture = 58;  // pixels
      const float indent = text.picture ? picture + 8 : 0;
      if (text.picture) DrawSilhouette(d, text.picture, {topLeft.x + 18, topLeft.y + (advertHeight - picture) / 2}, picture);
      WriteLine(d, text.first, {middle + indent / 2, topLeft.y + 42}, lineWidth - indent, 42);
      WriteLine(d, text.second, {middle + indent / 2, topLeft.y + 84}, lineWidth - indent, 17);
      break;
    }
    case Board::Tunnel: WriteLine(d, text.first, {middle, topLeft.y + 24}, lineWidth - 4, 25);
  }
}

// The texture with all boards.
const ResourceMaker sheet("Track/Signs", [](const std::string&) {
  return MakeLater(boardsPerRow * boardWidth, sheetHeight, [] {
    Sprite sprite{Sprite::Icon, {boardsPerRow * boardWidth, sheetHeight}};
    sprite.paint = [](Drawing& d) {
      for (int kind = 0; kind < int(std::size(kinds)); ++kind)
        for (int i = 0; i < int(kinds[kind].texts.size()); ++i)
          DrawBoard(d, Board(kind), kinds[kind].texts[size_t(i)], Vector2(i % boardsPerRow * boardWidth, TopOf(kind, i)));
    };
    return sprite.Rasterize(boardsPerRow * boardWidth, sheetHeight, 1);
  });
});

}  // namespace

Brush SignBrush(uint32_t color, Board board, uint32_t choice) {
  const int text = int(choice % uint32_t(kinds[int(board)].texts.size()));
  return {color, Surface::Sign, float(int(board) * maxPerKind + text)};
}

Vector2 SignUv(float sign, Vector2 fraction) {
  const int kind = int(sign) / maxPerKind, index = int(sign) % maxPerKind;
  const Vector2 fromTop((float(index % boardsPerRow) + fraction.x) * boardWidth,
      float(TopOf(kind, index)) + (1 - fraction.y) * float(kinds[kind].height));
  return {fromTop.x / (boardsPerRow * boardWidth), 1 - fromTop.y / sheetHeight};
}

void ShowSigns() {
  static const PropertyId name = "_SignTex";
  const Ref<Texture> sheetTexture = Resources::Load<Texture>("Track/Signs");
  if (ShaderGlobals().GetTexture(name) != sheetTexture) ShaderGlobals().SetTexture(name, sheetTexture);
}

}  // namespace content
