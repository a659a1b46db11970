#include "profile/DServerCall.h"
#include "core/QuonLog.h"
#include "engine/core/NotBuilt.h"
#include "engine/core/Text.h"
#include "profile/Server.h"

using engine::Value;

DServerCall::DServerCall() : server(std::make_unique<Server>()) {}
DServerCall::~DServerCall() = default;

void DServerCall::Call(Value::List, delegateLoaded, bool) { engine::NotBuilt("DServerCall::Call"); }
void DServerCall::Call(Value::Map, delegateLoaded, bool) { engine::NotBuilt("DServerCall::Call"); }

bool DServerCall::isOk() const {
  const std::string& status = loadedData["status"].AsText();
  return engine::EqualIgnoringCase(status, "ok") || engine::EqualIgnoringCase(status, "repeat");
}

static void Complain(const std::string& text) { QuonLog::LogError(text, QuonLog::Importance::Always); }

const Value& DServerCall::GetItem(std::string_view key) const {
  if (!ContainsKey(key)) Complain("The key '" + std::string(key) + "' does not exist inside '" + id + "'");
  return loadedData[key];
}

const Value* DServerCall::Typed(std::string_view key, Value::Kind kind, const char* by) const {
  static constexpr const char* names[] = {"nothing", "bool", "long", "double", "text", "list", "map"};
  if (!loadedData.Count()) return Complain("null!!, Get <T> of '" + std::string(key) + "'"), nullptr;
  if (key.empty()) return Complain("null key supplied."), nullptr;
  const Value& item = GetItem(key);
  if (item.GetKind() == kind) return &item;
  if (ContainsKey(key))
    Complain(std::string(by) + "[" + std::string(key) + "] type is invalid. T: " + names[int(kind)] + ", Expected: " + names[int(item.GetKind())]);
  return nullptr;
}
