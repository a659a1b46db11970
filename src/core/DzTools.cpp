#include "core/DzTools.h"
#include "core/Layers.h"
#include "core/extensions/SceneExtensions.h"
#include "core/extensions/TextExtensions.h"
#include "engine/core/Register.h"
#include "engine/core/Text.h"

using engine::Ref, engine::Vector3;

int DzTools::SetPieceSeed(int levelSeed, int pieceIndex) {
  auto draw = [](uint32_t seed) {
    RandomNorv::InitState(int32_t(seed));
    return uint32_t(RandomNorv::Range(INT32_MIN, INT32_MAX, false));
  };
  const uint32_t index = uint32_t(pieceIndex);         // sums wrap round
  return int32_t(draw(draw(uint32_t(levelSeed) + index) - index) + index);
}

size_t DzTools::RandomIndex(size_t count, std::vector<float>* seededList) {
  if (!count) throw std::out_of_range("getRandomElementFromList: an empty list");
  float share;
  if (seededList && !seededList->empty()) {
    share = seededList->front();
    std::ranges::rotate(*seededList, seededList->begin() + 1);
    if (share < 0) QuonLog::LogWarning("getRandomElementFromList() seeded val was < 0", QuonLog::Importance::Always);
    if (share > 1) QuonLog::LogWarning("getRandomElementFromList() seeded val was > 1", QuonLog::Importance::Always);
    share = engine::Clamp01(share);
  } else share = RandomNorv::Value();
  return std::min(size_t(share * (float(count) - .0001f)), count - 1);
}

std::string DzTools::buildFullTimeCodeFromSeconds(float timeVal) {
  char text[16];
  std::snprintf(text, sizeof text, "%02d:%02d", int(std::min(std::floor(timeVal / 60), 99.f)), int(std::fmod(std::floor(timeVal), 60.f)));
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
std::string DzTools::ToUpperFromCamelCase(std::string_view inString) { return engine::ToUpper(ToSpaceSeparatedStringFromCamelCase(inString)); }

// Raises the first letter of the text and the next one after each character that ends something.
static std::string RaiseAfter(std::string_view text, std::string_view ends) {
  std::string out;
  bool raise = true;
  while (!text.empty()) {
    std::string letter;
    engine::AppendCharacter(letter, engine::TakeCharacter(text));
    const std::string upper = engine::ToUpper(letter);
    const bool isLetter = upper != engine::ToLower(letter);
    out += raise && isLetter ? upper : letter;
    raise = (raise && !isLetter) || ends.find(letter) != ends.npos;
  }
  return out;
}
std::string DzTools::ToSentenceCase(std::string_view inString) { return RaiseAfter(inString, "."); }
std::string DzTools::ToCapitalCase(std::string_view inString) { return RaiseAfter(inString, " \t\r\n"); }

Vector3 DzTools::getChildBounds(Ref<engine::Transform> t) {
  const auto& children = t->object->Children();
  if (children.empty()) return engine::Vector3Zero;
  engine::Bounds box{children[0]->Transform()->Position(), engine::Vector3Zero};
  for (auto& child : children) box.Encapsulate(child->Transform()->Position());
  return box.Size();
}

void DzTools::recursiveLayerChange(Ref<engine::Transform> inTransform, const std::string& inLayerName) {
  SceneObjectHelpers::SetLayer(inTransform->object, Layers::NumberOf(inLayerName), true);
}

bool DzTools::IsObjInParentChain(Ref<engine::SceneObject> inSearchFor, Ref<engine::SceneObject> inHierarchyNode, Ref<engine::SceneObject> inTerminationObj) {
  for (Ref<engine::SceneObject> node = inHierarchyNode; node; node = node->Parent()) {
    if (node == inSearchFor) return true;
    if (node->Parent() == inTerminationObj) return false;
  }
  return false;
}
