#include "core/DzTools.h"
#include "core/Layers.h"
#include "core/extensions/SceneExtensions.h"
#include "engine/core/CopyContext.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "engine/core/Text.h"
#include "engine/physics/Collider.h"
#include "engine/render/Renderer.h"
#include "engine/window/Screen.h"

using engine::Ref, engine::Vector3;

int DzTools::SetPieceSeed(int levelSeed, int pieceIndex) {
  auto draw = [](uint32_t seed) {
    RandomNorv::InitState(int32_t(seed));
    return uint32_t(RandomNorv::Range(INT32_MIN, INT32_MAX));
  };
  const uint32_t index = uint32_t(pieceIndex);  // unsigned, so that sums wrap around
  return int32_t(draw(draw(uint32_t(levelSeed) + index) - index) + index);
}

static float TakeFirst(std::vector<float>& seededList) {
  const float fraction = seededList.front();
  std::ranges::rotate(seededList, seededList.begin() + 1);
  if (fraction < 0) QuonLog::LogWarning("getRandomElementFromList() seeded val was < 0");
  if (fraction > 1) QuonLog::LogWarning("getRandomElementFromList() seeded val was > 1");
  return engine::Clamp01(fraction);
}

size_t DzTools::RandomIndex(size_t count, std::vector<float>* seededList) {
  if (!count) throw std::out_of_range("getRandomElementFromList: the list is empty");
  const bool isSeeded = seededList && !seededList->empty();
  const float fraction = isSeeded ? TakeFirst(*seededList) : RandomNorv::Value();
  // The fraction can be 1, which mustn't give an index past the end.
  return std::min(size_t(fraction * (float(count) - .0001f)), count - 1);
}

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
static std::string CapitaliseAfter(std::string_view text, std::string_view separators) {
  std::string out;
  bool capitaliseNext = true;
  while (!text.empty()) {
    std::string letter;
    engine::AppendCharacter(letter, engine::TakeCharacter(text));
    const std::string upper = engine::ToUpper(letter);
    const bool isLetter = upper != engine::ToLower(letter);
    out += capitaliseNext && isLetter ? upper : letter;
    capitaliseNext = (capitaliseNext && !isLetter) || separators.find(letter) != separators.npos;
  }
  return out;
}
std::string DzTools::ToSentenceCase(std::string_view inString) { return CapitaliseAfter(inString, "."); }
std::string DzTools::ToCapitalCase(std::string_view inString) { return CapitaliseAfter(inString, " \t\r\n"); }

Vector3 DzTools::getChildBounds(Ref<engine::Transform> t) {
  const auto& children = t->object->Children();
  if (children.empty()) return engine::Vector3Zero;
  engine::Bounds box{children[0]->Transform()->Position(), engine::Vector3Zero};
  for (auto& child : children) box.Encapsulate(child->Transform()->Position());
  return box.Size();
}

void DzTools::recursiveLayerChange(Ref<engine::Transform> inTransform, const std::string& inLayerName) {
  SceneObjectHelpers::SetLayer(inTransform->object, Layers::NumberOf(inLayerName));
}

bool DzTools::IsObjInParentChain(
    Ref<engine::SceneObject> inSearchFor, Ref<engine::SceneObject> inHierarchyNode, Ref<engine::SceneObject> inTerminationObj) {
  for (Ref<engine::SceneObject> node = inHierarchyNode; node; node = node->Parent()) {
    if (node == inSearchFor) return true;
    if (node->Parent() == inTerminationObj) return false;
  }
  return false;
}

// ---- components and models

Ref<engine::Component> DzTools::CopyOf(Ref<engine::Component> source, Ref<engine::SceneObject> destination) {
  const engine::ComponentRegistration* type = engine::ComponentRegistration::Find(typeid(*source));
  if (!type) throw std::invalid_argument(engine::ClassName(typeid(*source)) + " isn't registered");
  Ref<engine::Component> copy;
  for (auto& component : destination->Components())
    if (typeid(*component) == typeid(*source)) copy = component.get();
  if (!copy) copy = type->add(*destination);
  engine::Declaration from, to;
  source->Declare(from);
  copy->Declare(to);
  for (size_t i = 0; i < from.fields.size(); ++i) to.fields[i].type->copy(to.fields[i].field, from.fields[i].field, {});
  return copy;
}

Vector3 DzTools::getCentroidalScreenPosition(Vector3 inNonCentroidalPosition) {
  return inNonCentroidalPosition - Vector3(float(engine::Screen::Width()) / 2, float(engine::Screen::Height()) / 2, 0);
}
bool DzTools::IsPointWithinBoxCollider(Vector3 uiPoint, Vector3 colliderPos, const engine::BoxCollider& collider, bool ignoreZ) {
  const Vector3 offset = glm::abs(uiPoint - colliderPos - collider.Center()), halfSize = collider.Size() / 2.f;
  return offset.x < halfSize.x && offset.y < halfSize.y && (ignoreZ || offset.z < halfSize.z);
}

static engine::Bounds RenderedBounds(Ref<engine::SceneObject> model) {
  engine::Bounds box;
  for (auto& renderer : model->All<engine::Renderer>(engine::Scope::Descendants)) {
    if (box.Size().z == 0) box = renderer->WorldBounds();  // the first one
    else box.Encapsulate(renderer->WorldBounds());
  }
  return box;
}
Vector3 DzTools::Fit3DModelToFrame(Ref<engine::SceneObject> inModel, float inWidth, float inHeight, bool scaleIfSmaller) {
  engine::Bounds box = RenderedBounds(inModel);
  if (!scaleIfSmaller && box.Size().x <= inWidth && box.Size().y <= inHeight) return box.center;

  const float scaleForWidth = inWidth / box.Size().z;
  inModel->Transform()->SetLocalScale(Vector3(scaleForWidth));
  box = RenderedBounds(inModel);
  if (box.Size().y <= inHeight) return box.center;

  inModel->Transform()->SetLocalScale(Vector3(inHeight / box.Size().y * inModel->Transform()->LocalScale().x));
  return RenderedBounds(inModel).center;
}
