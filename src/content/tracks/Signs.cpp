#include "content/tracks/Signs.h"
#include <algorithm>
#include "content/pictures/Lettering.h"
#include "engine/interface/Sprites.h"
#include "engine/render/DeferredTexture.h"
#include "engine/render/Material.h"
#include "engine/storage/ResourceMaker.h"
#include "engine/storage/Resources.h"

namespace content {
namespace {

// ---- the texts

struct SignText {
  const char* first;
  const char* second = nullptr;   // a smaller line below the first one
  const char* picture = nullptr;  // a sprite that appears as a white silhouette beside the text
};
constexpr SignText exits[] = {
    {"DOWNTOWN", "1 MILE"},
    {"HARBOR", "EXIT 12"},
    {"AIRPORT", "2 MILES"},
    {"RIVERSIDE", "EXIT 7"},
    {"CANYON RD", "EXIT 31"},
    {"NORTH PIER", "3 MILES"},
    {"STADIUM", "NEXT EXIT"},
    {"DESERT", "ALL LANES"},
};
constexpr SignText adverts[] = {
    {"GRIP", "TIRES THAT BITE", "icon/wheel"},
    {"BOOST COLA", "STAY AWAKE"},
    {"RADIO VEXA", "98.7 ALL NIGHT"},
    {"CANYON DINER", "LAST ONE FOR 40 MILES"},
    {"LOU", "FIXES ANYTHING", "icon/repair"},
    {"KEYS", "WHILE YOU WAIT", "icon/key"},
    {"MOTEL", "ROOMS BY THE LAP", "icon/heart"},
    {"LATE", "WATCHES THAT LIE", "icon/clock"},
    {"HOT NOODLES", "EAT AT ANY SPEED"},
    {"SMILE", "CAMERA AHEAD", "icon/camera"},
    {"WASH", "EVEN FOR WRECKS", "icon/car"},
    {"OCEAN FM", "WAVES ALL DAY"},
    {"CRASH AND SONS", "LAWYERS SINCE 1982"},
    {"GYM", "SECOND IS LAST", "icon/cup"},
    {"GEARS", "ALL SIX OF THEM", "icon/gear"},
    {"BLUE WHALE", "FISH AND FUEL"},
};
constexpr SignText tunnels[] = {  // in the order of Area
    {"RIVER"}, {"DOCKS"}, {"DOWNTOWN"}, {"FREEWAY"}, {"INDUSTRY"}, {"QUARRY"}, {"SKYWAY"}, {"TUNNEL"}, {"SUMMIT"}, {"BUNKER"},
    {"MINE"}, {"ICE FIELD"}};
static_assert(std::size(tunnels) == size_t(Area::Count));

// ---- drawing. Lengths are in pixels, x points to the right and y down. All edges are soft, since the shader sharpens them at any
// distance.

constexpr int boardWidth = 256;
constexpr int exitHeight = 130, advertHeight = 108, tunnelHeight = 48;
constexpr float lineWidth = 214;  // maximum width of a line of text; the margins on both sides stay free
constexpr Color lettersColor{1, 1, 1};
constexpr float softEdge = 1.5f;

void WriteLine(Drawing& d, const char* line, Vector2 center, float maxWidth, float height) {
  Lettering letters{.size = height / Lettering::letterHeight, .thickness = 2.8f, .space = 4.5f, .blur = softEdge};
  letters.size *= std::min(1.f, maxWidth / letters.Width(line));
  letters.Write(d, line, center - Vector2(letters.Width(line), letters.size * Lettering::letterHeight) / 2.f, lettersColor);
}

void DrawSilhouette(Drawing& d, const char* name, Vector2 topLeft, float size) {
  const Sprite& sprite = *Sprites::Find(name);
  const float scale = size / sprite.size.y;
  d.transform = Affine({scale, 0}, {0, scale}, topLeft);
  sprite.paint(d);
  d.transform = Affine();
}

void DrawDownArrow(Drawing& d, Vector2 center) {
  constexpr float top = -20, neck = 2, tip = 21;
  constexpr float shaft = 5, head = 17;  // half of their widths
  const auto at = [&](float x, float y) { return center + Vector2(x, y); };
  const Path outline = Path::Polygon(
      {at(-shaft, top), at(shaft, top), at(shaft, neck), at(head, neck), at(0, tip), at(-head, neck), at(-shaft, neck)});
  d.Fill(outline, lettersColor, softEdge);
}

// The following functions draw the text of a board whose upper left corner is at `board`.

void DrawExit(Drawing& d, const SignText& text, Vector2 board) {
  constexpr float middle = boardWidth / 2;
  WriteLine(d, text.first, board + Vector2(middle, 42), lineWidth, 32);
  WriteLine(d, text.second, board + Vector2(middle - 26, 94), 150, 26);  // beside the arrow
  DrawDownArrow(d, board + Vector2(212, 92));
}

void DrawAdvert(Drawing& d, const SignText& text, Vector2 board) {
  constexpr float pictureSize = 58, pictureX = 18, gap = 8;
  const float indent = text.picture ? pictureSize + gap : 0;
  const float middle = boardWidth / 2 + indent / 2;
  if (text.picture) DrawSilhouette(d, text.picture, board + Vector2(pictureX, (advertHeight - pictureSize) / 2), pictureSize);
  WriteLine(d, text.first, board + Vector2(middle, 42), lineWidth - indent, 42);
  WriteLine(d, text.second, board + Vector2(middle, 84), lineWidth - indent, 17);
}

void DrawTunnel(Drawing& d, const SignText& text, Vector2 board) {
  WriteLine(d, text.first, board + Vector2(boardWidth / 2, tunnelHeight / 2), lineWidth - 4, 25);
}

// ---- the texture: rows of four boards, first all exits, then all adverts, then all tunnels

struct BoardKind {
  std::span<const SignText> texts;
  int height;  // pixels
  void (*draw)(Drawing& d, const SignText& text, Vector2 board);
};
constexpr BoardKind boardKinds[] = {
    // in the order of Board
    {exits, exitHeight, &DrawExit},
    {adverts, advertHeight, &DrawAdvert},
    {tunnels, tunnelHeight, &DrawTunnel},
};
constexpr int boardsPerRow = 4;
constexpr int textureWidth = boardsPerRow * boardWidth;
constexpr int textureHeight = 1024;  // a power of two, as graphics drivers prefer

// Returns the upper edge of a board on the texture. text: its index among the texts of this kind
constexpr int TopOf(int kind, int text) {
  int top = 0;
  for (int previous = 0; previous < kind; ++previous) {
    const int rows = int(boardKinds[previous].texts.size()) / boardsPerRow;
    top += rows * boardKinds[previous].height;
  }
  return top + text / boardsPerRow * boardKinds[kind].height;
}

static_assert(std::ranges::all_of(boardKinds, [](const BoardKind& kind) { return kind.texts.size() % boardsPerRow == 0; }),
    "all rows are full");
static_assert(TopOf(int(Board::Tunnel), int(std::size(tunnels))) <= textureHeight, "all boards fit onto the texture");

void DrawBoards(Drawing& d) {
  for (int kind = 0; kind < int(std::size(boardKinds)); ++kind)
    for (int i = 0; i < int(boardKinds[kind].texts.size()); ++i) {
      const Vector2 board(i % boardsPerRow * boardWidth, TopOf(kind, i));
      boardKinds[kind].draw(d, boardKinds[kind].texts[size_t(i)], board);
    }
}

const ResourceMaker signTexture("Track/Signs", [](const std::string&) {
  return MakeLater(textureWidth, textureHeight, [] {
    Sprite sprite{Sprite::Icon, {textureWidth, textureHeight}};
    sprite.paint = &DrawBoards;
    return sprite.Rasterize(textureWidth, textureHeight, 1);
  });
});

}  // namespace

// ---- boards on the road

static constexpr int maxTexts = 100;  // for each kind of board; a brush stores kind and text as kind * maxTexts + text

Brush SignBrush(uint32_t color, Board board, uint32_t text) {
  const int index = int(text % uint32_t(boardKinds[int(board)].texts.size()));
  return {color, Surface::Sign, float(int(board) * maxTexts + index)};
}

Vector2 SignUv(float brushValue, Vector2 fraction) {
  const int kind = int(brushValue) / maxTexts, text = int(brushValue) % maxTexts;
  const float x = (float(text % boardsPerRow) + fraction.x) * boardWidth;
  const float y = float(TopOf(kind, text)) + (1 - fraction.y) * float(boardKinds[kind].height);  // from the top
  return {x / textureWidth, 1 - y / textureHeight};
}

void ShowSigns() {
  static const PropertyId name = "_SignTex";
  const Ref<Texture> texture = Resources::Load<Texture>("Track/Signs");
  if (ShaderGlobals().GetTexture(name) != texture) ShaderGlobals().SetTexture(name, texture);
}

}  // namespace content
