/*
 * Gathers static helpers that keep no state of their own. SetPieceSeed does change the game's
 * random generator, which it seeds twice and leaves that way. CopyFieldsTo does the work behind
 * the header's CopyComponent template, and TakeFraction gives the template for random elements the
 * next number of a prepared list. The rest converts texts and times, walks the tree of scene
 * objects, and measures or scales boxes. An unknown layer or an unregistered class throws an
 * exception.
 */
#include "core/DzTools.h"
#include "core/Layers.h"
#include "core/QuonLog.h"
#include "core/extensions/RenderBounds.h"
#include "core/extensions/SceneExtensions.h"
#include "engine/core/CopyContext.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "engine/core/Text.h"
#include "engine/physics/Collider.h"
#include "engine/window/Screen.h"

using engine::Ref, engine::Vector3;

// ---- choices

// The seed results from two random draws, so that neighbouring pieces and levels get unrelated seeds. Existing roads depend on this
// formula, so it must stay as it is.
int DzTools::SetPieceSeed(int levelSeed, int pieceIndex) {
  const auto draw = [](uint32_t seed) {
    RandomNorv::InitState(int32_t(seed));
    return uint32_t(RandomNorv::Range(INT32_MIN, INT32_MAX));
  };
  const uint32_t index = uint32_t(pieceIndex);  // unsigned, so that sums wrap around
  const uint32_t first = draw(uint32_t(levelSeed) + index);
  // Subtracting the index separates pieces whose sums are equal: level 5 with piece 3 and level 6
  // with piece 2 both draw first from seed 8, but then continue from first - 3 and first - 2.
  const uint32_t second = draw(first - index);
  return int32_t(second + index);
}

// ---- components

// Returns the object's component of exactly this class, not of a derived one; null if there is none.
static Ref<engine::Component> FindOfClass(const engine::SceneObject& object, const std::type_info& type) {
  for (const auto& component : object.Components())
    if (typeid(*component) == type) return component.get();
  return nullptr;
}

// The class is that of the object itself, not of the reference's type, so a derived component is
// copied as what it is. An unregistered class throws before the destination changes.
Ref<engine::Component> DzTools::CopyFieldsTo(Ref<engine::Component> source, Ref<engine::SceneObject> destination) {
  const engine::ComponentRegistration* type = engine::ComponentRegistration::Find(typeid(*source));
  if (!type) throw std::invalid_argument(engine::ClassName(typeid(*source)) + " isn't registered");

  // An existing component is reused, so copying twice updates it instead of adding a second one.
  Ref<engine::Component> copy = FindOfClass(*destination, typeid(*source));
  if (!copy) copy = type->add(*destination);

  engine::Declaration from;
  engine::Declaration to;
  source->Declare(from);
  copy->Declare(to);
  to.CopyFieldsFrom(from, engine::CopyContext());
  return copy;
}

// ---- not called by the game yet

// Returns the first number, limited to 0 … 1, and moves it to the end of the list.
float DzTools::TakeFraction(std::vector<float>& seededList) {
  // The list must not be empty. The template that calls this checks it first.
  const float fraction = seededList.front();
  // {.2, .7, .5} becomes {.7, .5, .2}, so the numbers repeat after a full round. The list keeps
  // the number as it was, without the limit.
  std::ranges::rotate(seededList, seededList.begin() + 1);
  if (fraction < 0) QuonLog::LogWarning("getRandomElementFromList() seeded val was < 0");
  if (fraction > 1) QuonLog::LogWarning("getRandomElementFromList() seeded val was > 1");
  return engine::Clamp01(fraction);
}

std::string DzTools::buildFullTimeCodeFromSeconds(float timeVal) {
  // The limit applies before the conversion, because a float beyond the range of int can't be
  // converted. 125.7 s gives 2 minutes and 5 seconds.
  const int minutes = int(std::min(std::floor(timeVal / 60), 99.f));
  const int seconds = int(std::fmod(std::floor(timeVal), 60.f));
  char text[16];
  std::snprintf(text, sizeof text, "%02d:%02d", minutes, seconds);
  return text;
}

// Each upper-case letter begins a word, so a row of them is split up: "HUDColor" becomes "H U D
// Color". Existing spaces are dropped.
std::string DzTools::ToSpaceSeparatedStringFromCamelCase(std::string_view inString) {
  std::string out;
  while (!inString.empty()) {
    std::string letter;
    engine::AppendCharacter(letter, engine::TakeCharacter(inString));
    if (letter.find_first_of(" \t\r\n") == 0) continue;
    // A letter counts as upper case if converting it to lower case changes it. Digits therefore
    // stay attached to the word before them.
    if (!out.empty() && engine::ToLower(letter) != letter) out += ' ';
    out += letter;
  }
  return engine::UpperFirst(out);
}
std::string DzTools::ToUpperFromCamelCase(std::string_view inString) {
  return engine::ToUpper(ToSpaceSeparatedStringFromCamelCase(inString));
}

// Converts the first letter of the text, and the next letter after each of the separators, to upper case.
static std::string CapitalizeAfter(std::string_view text, std::string_view separators) {
  std::string out;
  bool capitalizeNext = true;
  while (!text.empty()) {
    std::string letter;
    engine::AppendCharacter(letter, engine::TakeCharacter(text));
    const std::string upper = engine::ToUpper(letter);
    // Only characters with two cases use up the pending capital. In "one. 2 cats", it passes over
    // the space and the 2, so that ToSentenceCase returns "One. 2 Cats".
    const bool isLetter = upper != engine::ToLower(letter);
    if (capitalizeNext && isLetter) {
      out += upper;
      capitalizeNext = false;
    } else {
      out += letter;
      if (separators.find(letter) != separators.npos) capitalizeNext = true;
    }
  }
  return out;
}
std::string DzTools::ToSentenceCase(std::string_view inString) { return CapitalizeAfter(inString, "."); }
std::string DzTools::ToCapitalCase(std::string_view inString) { return CapitalizeAfter(inString, " \t\r\n"); }

bool DzTools::IsObjInParentChain(
    Ref<engine::SceneObject> wanted, Ref<engine::SceneObject> from, Ref<engine::SceneObject> termination) {
  for (Ref<engine::SceneObject> node = from; node; node = node->Parent()) {
    if (node == wanted) return true;
    // Looks one step ahead, so that a search from below ends before it compares `termination`
    // itself. If that is null, the search ends at the root.
    if (node->Parent() == termination) return false;
  }
  return false;
}

void DzTools::recursiveLayerChange(Ref<engine::Transform> inTransform, const std::string& inLayerName) {
  // The name is looked up first, so an unknown one throws before any layer changes.
  const std::optional<int> layer = Layers::NumberOf(inLayerName);
  if (!layer) throw std::invalid_argument("unknown layer: " + inLayerName);
  SceneObjectHelpers::SetLayer(inTransform->object, *layer);
}

Vector3 DzTools::getChildBounds(Ref<engine::Transform> t) {
  const auto& children = t->object->Children();
  if (children.empty()) return engine::Vector3Zero;
  // Starts at the first child instead of the origin, which would otherwise count as part of the
  // box: children at x = 10 and x = 14 give a width of 4, not 14.
  engine::Bounds box{children[0]->Transform()->Position(), engine::Vector3Zero};
  for (auto& child : children) box.Encapsulate(child->Transform()->Position());
  return box.Size();
}

Vector3 DzTools::getCentroidalScreenPosition(Vector3 inNonCentroidalPosition) {
  return inNonCentroidalPosition - Vector3(float(engine::Screen::Width()) / 2, float(engine::Screen::Height()) / 2, 0);
}

bool DzTools::IsPointWithinBoxCollider(Vector3 uiPoint, Vector3 colliderPos, const engine::BoxCollider& collider, bool ignoreZ) {
  // The box is symmetrical around its centre, so one comparison per axis covers both sides. A
  // point exactly on a face is outside.
  const Vector3 offset = glm::abs(uiPoint - colliderPos - collider.Center());
  const Vector3 halfSize = collider.Size() / 2.f;
  return offset.x < halfSize.x && offset.y < halfSize.y && (ignoreZ || offset.z < halfSize.z);
}

Vector3 DzTools::Fit3DModelToFrame(Ref<engine::SceneObject> inModel, float inWidth, float inHeight, bool scaleIfSmaller) {
  using Norv::Extensions::ExtensionsSceneObject;
  const engine::Bounds box = ExtensionsSceneObject::GetMergedRenderBounds(inModel);
  // The tighter direction decides: a model 4 long and 2 high in a frame of 2 by 2 gets min(.5, 1)
  // = .5.
  const float largestScale = std::min(inWidth / box.Size().z, inHeight / box.Size().y);
  if (largestScale >= 1 && !scaleIfSmaller) return box.center;
  inModel->Transform()->SetLocalScale(Vector3(largestScale));
  // Measured again, because scaling also moves the centre of the box if it isn't at the model's
  // origin.
  return ExtensionsSceneObject::GetMergedRenderBounds(inModel).center;
}
