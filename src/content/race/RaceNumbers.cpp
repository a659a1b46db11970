// The countdown 3, 2, 1, GO that floats in the air before a race begins; and the numbers 1, 2, 3 on the board behind the finish,
// which show the driver's place.
#include "content/race/RaceNumbers.h"
#include <map>
#include "content/tracks/MeshBuilder.h"
#include "engine/core/Static.h"
#include "engine/render/Renderer.h"

using namespace engine;

namespace content {
namespace {

// ---- glyphs: letters, digits and an exclamation mark. Lengths are relative to a capital's height.

using Line = std::vector<Vector2>;  // through the middle of a stroke

struct Glyph {
  float width;
  std::vector<Line> strokes;  // points from the glyph's lower left corner; y runs up
};

// Square shapes with cut corners, like all texts on the game's cars.
const Glyph three{.6f,
    {{{.02f, .9f}, {.4f, .9f}, {.5f, .8f}, {.5f, .6f}, {.4f, .5f}, {.16f, .5f}},
        {{.4f, .5f}, {.5f, .4f}, {.5f, .2f}, {.4f, .1f}, {.02f, .1f}}}};
const Glyph two{
    .6f, {{{.02f, .9f}, {.4f, .9f}, {.5f, .8f}, {.5f, .6f}, {.4f, .5f}, {.2f, .5f}, {.1f, .4f}, {.1f, .1f}, {.58f, .1f}}}};
const Glyph one{.36f, {{{.04f, .9f}, {.26f, .9f}, {.26f, 0}}}};
const Glyph g{.6f, {{{.58f, .9f}, {.2f, .9f}, {.1f, .8f}, {.1f, .2f}, {.2f, .1f}, {.5f, .1f}, {.5f, .46f}, {.3f, .46f}}}};
const Glyph o{.6f,
    {{{.3f, .9f}, {.2f, .9f}, {.1f, .8f}, {.1f, .2f}, {.2f, .1f}, {.4f, .1f}, {.5f, .2f}, {.5f, .8f}, {.4f, .9f}, {.3f, .9f}}}};
const Glyph exclamationMark{.2f, {{{.1f, 1}, {.1f, .34f}}, {{.1f, .2f}, {.1f, 0}}}};

// ---- solid texts

constexpr float thickness = .2f;  // of a stroke
constexpr float depth = .14f;     // from the front to the back
constexpr float slant = .18f;     // by which the top is moved to the right
constexpr float gap = .1f;        // between two glyphs

// Returns the offset from the middle of a stroke to its left edge. direction: that of the stroke
Vector2 HalfStroke(Vector2 direction) { return Vector2(-direction.y, direction.x) * (thickness / 2); }

// Returns the offset from a point of the line to the left edge of its stroke; at a bend, along the bisector.
Vector2 ToLeftEdge(const Line& line, size_t i) {
  const Vector2 incoming = Normalized(line[i] - line[i > 0 ? i - 1 : 0]);
  const Vector2 outgoing = Normalized(line[std::min(i + 1, line.size() - 1)] - line[i]);
  const bool isEndOfStroke = incoming == Vector2(0) || outgoing == Vector2(0);
  if (isEndOfStroke) return HalfStroke(incoming + outgoing);  // the sum is the only direction, since the other vector is 0
  const Vector2 bisector = Normalized(incoming + outgoing);
  return HalfStroke(bisector) / Dot(bisector, incoming);  // longer there, so that the stroke keeps its thickness
}

struct StrokeLook {
  Brush face;
  Brush side;
};

// Builds a stroke whose face is at z = 0, and is seen from negative z. left: x of the glyph's left edge
void BuildStroke(MeshBuilder& builder, const Line& line, float left, const StrokeLook& look) {
  const auto cornerAt = [&](Vector2 p, float z) { return Vector3(left + p.x + p.y * slant, p.y - .5f, z); };
  const auto addSide = [&](Vector2 from, Vector2 to) {
    builder.Quad(cornerAt(from, 0), cornerAt(from, depth), cornerAt(to, depth), cornerAt(to, 0), look.side);
  };
  const size_t lastSegment = line.size() - 2;
  for (size_t i = 0; i <= lastSegment; ++i) {
    const Vector2 toStartLeft = ToLeftEdge(line, i), toEndLeft = ToLeftEdge(line, i + 1);
    const Vector2 startLeft = line[i] + toStartLeft, startRight = line[i] - toStartLeft;
    const Vector2 endLeft = line[i + 1] + toEndLeft, endRight = line[i + 1] - toEndLeft;
    builder.Quad(cornerAt(startRight, 0), cornerAt(startLeft, 0), cornerAt(endLeft, 0), cornerAt(endRight, 0), look.face);
    addSide(startLeft, endLeft);
    addSide(endRight, startRight);
    if (i == 0) addSide(startRight, startLeft);
    if (i == lastSegment) addSide(endLeft, endRight);
  }
}

struct Text {
  const char* name;
  std::vector<Glyph> letters;
  uint32_t color;
};

// Builds a text whose middle is at the origin.
void BuildText(MeshBuilder& builder, const Text& text) {
  const StrokeLook look{.face = {text.color, Surface::Glow}, .side = {Shade(text.color, .35f), Surface::Glow}};
  float width = -gap;
  for (const Glyph& letter : text.letters) width += letter.width + gap;
  float left = (width + slant) / -2;
  for (const Glyph& letter : text.letters) {
    for (const Line& stroke : letter.strokes) BuildStroke(builder, stroke, left, look);
    left += letter.width + gap;
  }
}

// Returns the mesh of a text. Each mesh is built once, since races load the numbers again.
Ref<Mesh> MeshOf(const Text& text) {
  static Static<std::map<std::string, Owned<Mesh>>> meshes;  // by the text's name
  Owned<Mesh>& mesh = meshes[text.name];
  if (mesh) return mesh.get();
  mesh = Owned<Mesh>(new Mesh);
  MeshBuilder builder(*mesh);
  BuildText(builder, text);
  mesh->Changed();
  return mesh.get();
}

std::vector<Ref<SceneObject>> AddHiddenTexts(SceneObject& parent, std::initializer_list<Text> texts) {
  std::vector<Ref<SceneObject>> objects;
  for (const Text& text : texts) {
    const Ref<SceneObject> object = SceneObject::Create(text.name, &parent);
    const Ref<MeshRenderer> renderer = object->Add<MeshRenderer>();
    renderer->mesh = MeshOf(text);
    renderer->castsShadow = false;
    object->SetActive(false);
    objects.push_back(object);
  }
  return objects;
}

}  // namespace

std::vector<Ref<SceneObject>> AddStartNumbers(SceneObject& parent) {
  constexpr uint32_t white = 0xFFFFFF, yellow = 0xFFDA00;
  return AddHiddenTexts(
      parent, {{"Three", {three}, white}, {"Two", {two}, white}, {"One", {one}, white}, {"Go", {g, o, exclamationMark}, yellow}});
}

std::vector<Ref<SceneObject>> AddPlaceNumbers(SceneObject& parent) {
  return AddHiddenTexts(parent, {{"First", {one}, 0xFFC21C}, {"Second", {two}, 0xDCE6F2}, {"Third", {three}, 0xF09048}});
}

}  // namespace content
