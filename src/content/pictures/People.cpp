#include "content/pictures/People.h"
#include "content/PathParts.h"
#include "engine/interface/Sprites.h"

using namespace engine;

namespace content::people {
namespace {

void PaintPerson(Drawing& d, const Person& person, std::string_view mood) {
  faces::Features face = person.face;
  face.skin = Hex(person.skin);
  face.hair = Hex(person.hair);
  faces::Expression expression = faces::ExpressionOf(mood);
  expression.innerBrow += person.browDrop;
  expression.smile += person.mouthLift;

  constexpr float headScale = 1.16f;  // a large head shows the mood better
  constexpr float roomForHair = 22;   // how far the whole bust moves down
  const Affine pictureTransform = d.transform;
  const Affine bodyTransform = pictureTransform * Affine({1, 0}, {0, 1}, {0, roomForHair});
  const Affine headTransform = bodyTransform * faces::HeadTransform(expression, headScale);

  d.transform = headTransform;
  if (person.paintBehind) person.paintBehind(d, person);

  d.transform = bodyTransform;
  // the neck
  FillPolygon(d, {{158, 262}, {242, 262}, {252, 326}, {200, 372}, {148, 326}},
      Paint::Down(face.skin.Darker(.42f), face.skin.Darker(.15f), 296, 346));
  d.Fill(TorsoPath(person), ClothPaint(person.cloth));
  person.paintClothes(d, person);
  ShadeTorso(d, person);

  d.transform = headTransform;
  faces::PaintFace(d, face, expression);
  person.paintFront(d, person);
  d.transform = pictureTransform;
  faces::LightEdges(d);
}

// Portraits need neither of the numbers and colours that families of sprites get from names.

// Returns a bust: "person/Vorlan", or "person/Vorlan_Grave" with a mood, see faces::ExpressionOf.
Sprite Portrait(std::string_view nameAndMood, float /*number*/, Color /*color*/) {
  const auto [name, mood] = SplitAt(nameAndMood, '_');
  const Person* person = FindPerson(name);
  if (!person) return {};
  return {.size = {400, 500}, .paint = [person, mood = mood](Drawing& d) { PaintPerson(d, *person, mood); }};
}

// Paints a character's head in a frame, like those of all other drivers: "head/Varsk".
void PaintHead(Drawing& d, const Person& person) {
  d.transform = Affine({.92f, 0}, {0, .92f}, {-24, -28});  // brings the head into the middle of the frame
  PaintPerson(d, person, "");
  d.transform = {};
  faces::PaintFrame(d, Hex(0x35576E));
}

Sprite Head(std::string_view name, float /*number*/, Color /*color*/) {
  const Person* person = FindPerson(name);
  if (!person) return {};
  return {.size = {320, 320}, .paint = [person](Drawing& d) { PaintHead(d, *person); }};
}

const SpriteFamily personFamily("person", &Portrait), headFamily("head", &Head);

}  // namespace
}  // namespace content::people
