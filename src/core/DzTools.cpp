#include "core/DzTools.h"
#include "core/Layers.h"
#include "core/QuonLog.h"
#include "core/extensions/SceneExtensions.h"
#include "engine/core/CopyContext.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "engine/core/Text.h"
#include "engine/physics/Collider.h"
#include "engine/render/Renderer.h"
#include "engine/window/Screen.h"

using engine::Ref, engine::Vector3;

// ---- choices

// Returns the seed for a piece of track. It results from two random draws, so that neighbouring pieces and levels get unrelated
// seeds. Existing roads depend on this formula, so it must stay as it is. This changes the game's random generator, so callers have
// to seed it again.
int DzTools::SetPieceSeed(int levelSeed, int pieceIndex) {
  auto draw = [](uint32_t seed) {
    RandomNorv::InitState(int32_t(seed));
    return uint32_t(RandomNorv::Range(INT32_MIN, INT32_MAX));
  };
  const uint32_t index = uint32_t(pieceIndex);  // unsigned, so that sums wrap around
  const uint32_t first = draw(uint32_t(levelSeed) + index);
  const uint32_t second = draw(first - index);
  return int32_t(second + index);
}

// Returns the first number, and moves it to the end of the list.
static float NextFraction(std::vector<float>& seededList) {
  const float fraction = seededList.front();
  std::ranges::rotate(seededList, seededList.begin() + 1);
  if (fraction < 0 || fraction > 1)
    QuonLog::LogWarning("a number that chooses an element isn't between 0 and 1: " + std::to_string(fraction));
  return engine::Clamp01(fraction);
}

size_t DzTools::RandomIndex(size_t count, std::vector<float>* seededList) {
  const bool isSeeded = seededList && !seededList->empty();
  return RandomNorv::IndexBelow(count, isSeeded ? NextFraction(*seededList) : RandomNorv::Value());
}

// ---- components

Ref<engine::Component> DzTools::CopyFieldsTo(Ref<engine::Component> source, Ref<engine::SceneObject> destination) {
  const engine::ComponentRegistration* type = engine::ComponentRegistration::Find(typeid(*source));
  if (!type) throw std::invalid_argument(engine::ClassName(typeid(*source)) + " isn't registered");
  Ref<engine::Component> copy;
  for (auto& component : destination->Components())
    if (typeid(*component) == typeid(*source)) {
      copy = component.get();
      break;
    }
  if (!copy) copy = type->add(*destination);
  engine::Declaration from, to;
  source->Declare(from);
  copy->Declare(to);
  to.CopyFieldsFrom(from, engine::CopyContext());
  return copy;
}

// ---- not called by the game yet

std::string DzTools::buildFullTimeCodeFromSeconds(float timeVal) {
  const int minutes = int(std::min(std::floor(timeVal / 60), 99.f));
  const int seconds = int(std::fmod(std::floor(timeVal), 60.f));
  char text[16];
  std::snprintf(text, sizeof text, "%02d:%02d", minutes, seconds);
  return text;
}

std::string DzTools::ToSpaceSeparatedStringFromCamelCase(std::string_view inString) {
  std::string out;
  while (!inString.empty()) {
    std::string letter;
    engine::AppendCharacter(letter, engine::TakeCharacter(inString));
    if (letter.find_first_of(" \t\r\n") == 0) continue;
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
    const bool isLetter = upper != engine::ToLower(letter);
    out += capitalizeNext && isLetter ? upper : letter;
    capitalizeNext = (capitalizeNext && !isLetter) || separators.find(letter) != separators.npos;
  }
  return out;
}
std::string DzTools::ToSentenceCase(std::string_view inString) { return CapitalizeAfter(inString, "."); }
std::string DzTools::ToCapitalCase(std::string_view inString) { return CapitalizeAfter(inString, " \t\r\n"); }

bool DzTools::IsObjInParentChain(
    Ref<engine::SceneObject> wanted, Ref<engine::SceneObject> from, Ref<engine::SceneObject> termination) {
  for (Ref<engine::SceneObject> node = from; node; node = node->Parent()) {
    if (node == wanted) return true;
    if (node->Parent() == termination) return false;
  }
  return false;
}

void DzTools::recursiveLayerChange(Ref<engine::Transform> inTransform, const std::string& inLayerName) {
  SceneObjectHelpers::SetLayer(inTransform->object, Layers::NumberOf(inLayerName));
}

Vector3 DzTools::getChildBounds(Ref<engine::Transform> t) {
  const auto& children = t->object->Children();
  if (children.empty()) return engine::Vector3Zero;
  engine::Bounds box{children[0]->Transform()->Position(), engine::Vector3Zero};
  for (auto& child : children) box.Encapsulate(child->Transform()->Position());
  return box.Size();
}

Vector3 DzTools::getCentroidalScreenPosition(Vector3 inNonCentroidalPosition) {
  return inNonCentroidalPosition - Vector3(float(engine::Screen::Width()) / 2, float(engine::Screen::Height()) / 2, 0);
}

bool DzTools::IsPointWithinBoxCollider(Vector3 uiPoint, Vector3 colliderPos, const engine::BoxCollider& collider, bool ignoreZ) {
  const Vector3 offset = glm::abs(uiPoint - colliderPos - collider.Center());
  const Vector3 halfSize = collider.Size() / 2.f;
  return offset.x < halfSize.x && offset.y < halfSize.y && (ignoreZ || offset.z < halfSize.z);
}

// Returns the box around all visible parts of the model.
static engine::Bounds RenderedBounds(Ref<engine::SceneObject> model) {
  engine::Bounds box;
  for (auto& renderer : model->All<engine::Renderer>(engine::Scope::Descendants)) {
    const bool isEmpty = box.Size().z == 0;  // true for the first renderer, or if those before it have no mesh
    if (isEmpty) box = renderer->WorldBounds();
    else box.Encapsulate(renderer->WorldBounds());
  }
  return box;
}

// Fits the model's length, along z, into the frame's width, and then, if the model is still too high, its height.
Vector3 DzTools::Fit3DModelToFrame(Ref<engine::SceneObject> inModel, float inWidth, float inHeight, bool scaleIfSmaller) {
  engine::Bounds box = RenderedBounds(inModel);
  if (!scaleIfSmaller && box.Size().z <= inWidth && box.Size().y <= inHeight) return box.center;

  const float scaleForWidth = inWidth / box.Size().z;
  inModel->Transform()->SetLocalScale(Vector3(scaleForWidth));
  box = RenderedBounds(inModel);
  if (box.Size().y <= inHeight) return box.center;

  const float scaleForHeight = inHeight / box.Size().y * scaleForWidth;
  inModel->Transform()->SetLocalScale(Vector3(scaleForHeight));
  return RenderedBounds(inModel).center;
}
