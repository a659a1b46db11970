// The numbers 3, 2, 1, GO that hang in the air before a race begins; and the winner's place behind the finish.
#include <map>
#include "content/race/Gates.h"
#include "content/tracks/MeshBuilder.h"
#include "engine/core/Static.h"
#include "engine/render/Renderer.h"

using namespace engine;

namespace content {
namespace {

using Line = std::vector<Vector2>;  // through the middle of a stroke

struct Letter {
  float width;
  std::vector<Line> strokes;
};

constexpr float thickness = .2f, depth = .14f, slant = .18f;  // relative to a capital's height

// Square letters with cut corners, like all texts on the game's cars.
const Letter three{.6f,
    {{{.02f, .9f}, {.4f, .9f}, {.5f, .8f}, {.5f, .6f}, {.4f, .5f}, {.16f, .5f}},
        {{.4f, .5f}, {.5f, .4f}, {.5f, .2f}, {.4f, .1f}, {.02f, .1f}}}};
const Letter two{
    .6f, {{{.02f, .9f}, {.4f, .9f}, {.5f, .8f}, {.5f, .6f}, {.4f, .5f}, {.2f, .5f}, {.1f, .4f}, {.1f, .1f}, {.58f, .1f}}}};
const Letter one{.36f, {{{.04f, .9f}, {.26f, .9f}, {.26f, 0}}}};
const Letter g{.6f, {{{.58f, .9f}, {.2f, .9f}, {.1f, .8f}, {.1f, .2f}, {.2f, .1f}, {.5f, .1f}, {.5f, .46f}, {.3f, .46f}}}};
const Letter o{.6f,
    {{{.3f, .9f}, {.2f, .9f}, {.1f, .8f}, {.1f, .2f}, {.2f, .1f}, {.4f, .1f}, {.5f, .2f}, {.5f, .8f}, {.4f, .9f}, {.3f, .9f}}}};
const Letter bang{.2f, {{{.1f, 1}, {.1f, .34f}}, {{.1f, .2f}, {.1f, 0}}}};

Vector2 HalfStroke(Vector2 direction) { return Vector2(-direction.y, direction.x) * (thickness / 2); }

// Returns a stroke's edge beside one of its points; at a bend, on the bisector.
Vector2 Edge(const Line& line, size_t i) {
  const Vector2 incoming = Normalized(line[i] - line[i > 0 ? i - 1 : 0]);
  const Vector2 outgoing = Normalized(line[std::min(i + 1, line.size() - 1)] - line[i]);
  if (incoming == Vector2(0) || outgoing == Vector2(0)) return HalfStroke(incoming + outgoing);
  const Vector2 bisector = Normalized(incoming + outgoing);
  return HalfStroke(bisector) / Dot(bisector, incoming);  // longer there, so that the stroke keeps its thickness
}

void DrawStroke(MeshBuilder& builder, const Line& line, float left, const Brush& face, const Brush& side) {
  auto corner = [&](Vector2 p, float z) { return Vector3(left + p.x + p.y * slant, p.y - .5f, z); };
  for (size_t i = 0; i + 1 < line.size(); ++i) {
    const Vector2 a = line[i] + Edge(line, i);
    const Vector2 b = line[i + 1] + Edge(line, i + 1);
    const Vector2 c = line[i + 1] - Edge(line, i + 1);
    const Vector2 d = line[i] - Edge(line, i);
    builder.Quad(corner(d, 0), corner(a, 0), corner(b, 0), corner(c, 0), face);
    builder.Quad(corner(a, 0), corner(a, depth), corner(b, depth), corner(b, 0), side);
    builder.Quad(corner(c, 0), corner(c, depth), corner(d, depth), corner(d, 0), side);
    if (i == 0) builder.Quad(corner(d, 0), corner(d, depth), corner(a, depth), corner(a, 0), side);
    if (i + 2 == line.size()) builder.Quad(corner(b, 0), corner(b, depth), corner(c, depth), corner(c, 0), side);
  }
}

struct Text {
  const char* name;
  std::initializer_list<Letter> letters;
  uint32_t color;
};

// Returns the mesh of a text. Each mesh is made once, since races load the numbers again.
Ref<Mesh> MeshOf(const Text& text) {
  static Static<std::map<std::string, Owned<Mesh>>> meshes;
  Owned<Mesh>& mesh = meshes[text.name];
  if (mesh) return mesh.get();

  mesh = Owned<Mesh>(new Mesh);
  constexpr float gap = .1f;
  float width = -gap;
  for (const Letter& letter : text.letters) width += letter.width + gap;
  MeshBuilder builder(*mesh);
  float left = (width + slant) / -2;
  for (const Letter& letter : text.letters) {
    for (const Line& stroke : letter.strokes)
      DrawStroke(builder, stroke, left, {text.color, Surface::Glow}, {Shade(text.color, .35f), Surface::Glow});
    left += letter.width + gap;
  }
  mesh->Changed();
  return mesh.get();
}

std::vector<Ref<SceneObject>> AddHidden(SceneObject& parent, std::initializer_list<Text> texts) {
  std::vector<Ref<SceneObject>> numbers;
  for (const Text& text : texts) {
    Ref<SceneObject> number = SceneObject::Create(text.name, &parent);
    Ref<MeshRenderer> renderer = number->Add<MeshRenderer>();
    renderer->mesh = MeshOf(text);
    renderer->castsShadow = false;
    number->SetActive(false);
    numbers.push_back(number);
  }
  return numbers;
}

}  // namespace

std::vector<Ref<SceneObject>> AddStartNumbers(SceneObject& parent) {
  constexpr uint32_t white = 0xFFFFFF, yellow = 0xFFDA00;
  return AddHidden(parent, {{"Three", {three}, white}, {"Two", {two}, white}, {"One", {one}, white}, {"Go", {g, o, bang}, yellow}});
}

std::vector<Ref<SceneObject>> AddPlaceNumbers(SceneObject& parent) {
  return AddHidden(parent, {{"First", {one}, 0xFFC21C}, {"Second", {two}, 0xDCE6F2}, {"Third", {three}, 0xF09048}});
}

}  // namespace content
