#pragma once
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <tuple>
#include <typeinfo>
#include <vector>
#include "engine/core/EnumNames.h"
#include "engine/core/Maths.h"
#include "engine/core/Scene.h"
#include "engine/core/Text.h"

// Include this only in source files that define a Declare function:
//   void Door::Declare(Declaration& d) {
//     Component::Declare(d);
//     FIELD(hinge);
//     OPTIONAL(bell);  // a reference that a template may leave out
//     CALL(Open);
//   }
#define FIELD(member) d.Field(#member, member)
#define OPTIONAL(member) d.OptionalField(#member, member)
#define CALL(operation) d.Call<&std::remove_reference_t<decltype(*this)>::operation>(#operation)

namespace engine {

struct CopyContext;                                             // state of copying an object tree
Object* CopyOf(const CopyContext& context, Identity original);  // the original's copy; null if the original isn't part of that tree

template <class T> void CopyField(T& to, T& from, const CopyContext& context);
// A reference to an object of the copied tree becomes one to its copy; any other stays.
template <class T> void CopyField(Ref<T>& to, Ref<T>& from, const CopyContext& context) {
  Object* copy = from ? CopyOf(context, from.Id()) : nullptr;
  to = copy ? Ref<T>(dynamic_cast<T*>(copy)) : from;
}
template <class T> void CopyField(std::vector<T>& to, std::vector<T>& from, const CopyContext& context) {
  to.resize(from.size());
  for (size_t i = 0; i < from.size(); ++i) CopyField(to[i], from[i], context);
}

// The text of a list has `itemSeparator` between its items; a list of lists has `rowTerminator` after each inner list.
inline constexpr char itemSeparator = '\x1f';
inline constexpr char rowTerminator = '\x1e';
std::vector<std::string_view> SplitItems(std::string_view text);
// Reads exactly as many numbers as the span holds, separated by commas or `itemSeparator`.
bool ReadNumbers(std::string_view text, std::span<float> numbers);

// Field types with a text format of their own
struct Color;
class Curve;
bool ReadField(Color& to, std::string_view text, SceneObject&);       // "accent", "white/50" (percent), "#RRGGBB", "#RRGGBBAA"
bool ReadField(Curve& to, std::string_view text, SceneObject&);       // "0 0, 0.5 1, 1 0": straight lines; or the name of an Ease
bool ReadField(Vector2& to, std::string_view text, SceneObject&);     // one number sets both
bool ReadField(Vector3& to, std::string_view text, SceneObject&);     // one number sets all
bool ReadField(Vector4& to, std::string_view text, SceneObject&);     // left, top, right, bottom; 1 or 2 numbers are repeated
bool ReadField(Quaternion& to, std::string_view text, SceneObject&);  // Euler angles, or one angle about z
template <class T> bool ReadField(std::vector<T>& to, std::string_view text, SceneObject& owner);
template <class T>
bool ReadField(std::vector<Ref<T>>& to, std::string_view text, SceneObject& owner);  // also "Rows/*" and "*": all children

// Reads a field from the text of a template; false if the text can't be parsed. A reference is written as the name or path of the nearest descendant.
template <class T> bool ReadField(T& to, std::string_view text, SceneObject&) {
  if constexpr (std::is_same_v<T, std::string>) {
    to = text;
    return true;
  } else if constexpr (std::is_same_v<T, bool>) {
    to = text == "true";
    return to || text == "false";
  } else if constexpr (std::is_enum_v<T>) {
    const auto value = EnumNames<T>::Find(text);
    if (value) to = *value;
    return value.has_value();
  } else if constexpr (std::is_arithmetic_v<T>) return ReadNumber(text, to);
  else return false;
}
template <class T> bool ReadField(Ref<T>& to, std::string_view text, SceneObject& owner) {
  Ref<SceneObject> child = owner.FindDescendant(text);
  if constexpr (std::is_same_v<T, SceneObject>) to = child;
  else to = child ? child->Get<T>() : nullptr;
  return bool(to);
}
template <class T> bool ReadField(std::optional<T>& to, std::string_view text, SceneObject& owner) {
  return ReadField(to.emplace(), text, owner);
}

template <class T> bool ReadField(std::vector<T>& to, std::string_view text, SceneObject& owner) {
  to.clear();
  for (std::string_view item : SplitItems(text))
    if (!ReadField(to.emplace_back(), item, owner)) return false;
  return true;
}
template <class T> bool ReadField(std::vector<Ref<T>>& to, std::string_view text, SceneObject& owner) {
  to.clear();
  for (std::string_view item : SplitItems(text)) {
    if (!item.ends_with('*')) {
      if (!ReadField(to.emplace_back(), item, owner)) return false;
      continue;
    }
    Ref<SceneObject> parent = item == "*" ? &owner : owner.FindDescendant(item.substr(0, item.size() - 2)).Get();
    if (!parent) return false;
    for (auto& child : parent->Children())
      if constexpr (std::is_same_v<T, SceneObject>) to.push_back(child.get());
      else if (Ref<T> component = child->template Get<T>()) to.push_back(component);
  }
  return true;
}

// How fields of one type are copied and loaded.
struct FieldType {
  void (*copy)(void* to, void* from, const CopyContext& context);
  bool (*read)(void* to, std::string_view text, SceneObject& owner);  // false if the text can't be parsed
  bool isReference;  // if a template leaves the field out, the child of the same name is used
  void (*declareRecord)(void* record, class Declaration& d);  // declares the fields of a record; null for other types
  const std::type_info& type;                                 // of a reference: the class that it refers to
  // element of a list of records, which grows to hold it; null for other types
  void* (*recordAt)(void* list, size_t index, const FieldType*& recordType);
};
template <class T> struct Referent { using Type = T; };
template <class T> struct Referent<Ref<T>> { using Type = T; };
template <class T> inline constexpr bool isReference = !std::is_same_v<T, typename Referent<T>::Type>;
// A record is a struct with a Declare function of its own. Templates write it as { field: value }.
template <class T> inline constexpr bool isRecord = requires(T t, Declaration& d) { t.Declare(d); };
template <class T> inline constexpr bool isRecordList = false;
template <class T> inline constexpr bool isRecordList<std::vector<T>> = isRecord<T>;
template <class T> void* RecordAt(void* list, size_t index, const FieldType*& recordType);

template <class T> constexpr FieldType MakeFieldType() {
  void (*declareRecord)(void*, Declaration&) = nullptr;
  if constexpr (isRecord<T>) declareRecord = [](void* record, Declaration& d) { static_cast<T*>(record)->Declare(d); };
  void* (*recordAt)(void*, size_t, const FieldType*&) = nullptr;
  if constexpr (isRecordList<T>) recordAt = &RecordAt<T>;
  return {[](void* to, void* from, const CopyContext& c) { CopyField(*static_cast<T*>(to), *static_cast<T*>(from), c); },
      [](void* to, std::string_view text, SceneObject& owner) { return ReadField(*static_cast<T*>(to), text, owner); },
      isReference<T>, declareRecord, typeid(typename Referent<T>::Type), recordAt};
}
template <class T> inline constexpr FieldType fieldType = MakeFieldType<T>();

template <class T> void* RecordAt(void* list, size_t index, const FieldType*& recordType) {
  T& records = *static_cast<T*>(list);
  if (records.size() <= index) records.resize(index + 1);
  recordType = &fieldType<typename T::value_type>;
  return &records[index];
}

// The fields and operations of a component: one list for loading, copying and checking.
class Declaration {
 public:
  struct Entry {
    std::string_view name;
    void* field;
    const FieldType* type;
    bool isOptional = false;
  };
  struct Operation {
    std::string_view name;
    bool (*call)(Component* c, std::string_view argument);
  };
  std::vector<Entry> fields;
  std::vector<Operation> operations;
  bool isComplete = false;  // set by Component::Declare; false if an override doesn't call its base

  template <class T> void Field(std::string_view name, T& field) { Add({name, &field, &fieldType<T>}); }
  template <class T> void OptionalField(std::string_view name, T& field) {
    Add({name, &field, &fieldType<T>, /*isOptional=*/true});
  }
  template <auto Operation> void Call(std::string_view name) { AddOperation(name, MakeCaller<Operation>(Operation)); }

  void Field(std::string_view name, float& field);  // the most frequent types are instantiated only once
  void Field(std::string_view name, std::string& field);
  void Field(std::string_view name, bool& field);
  void Field(std::string_view name, int& field);

 private:
  void Add(const Entry& entry);
  void AddOperation(std::string_view name, bool (*call)(Component* c, std::string_view argument));
  // Returns a function that reads the operation's argument from a text, and calls the operation unless that fails.
  template <auto Operation, class C, class... A> static auto MakeCaller(void (C::*)(A...)) {
    static_assert(sizeof...(A) < 2, "an operation called by name takes one argument at most");
    return +[](Component* c, [[maybe_unused]] std::string_view text) {
      std::tuple<std::decay_t<A>...> argument;
      bool read = (ReadField(std::get<std::decay_t<A>>(argument), text, *c->object) && ...);
      if (read) std::apply([&](auto&... a) { (static_cast<C*>(c)->*Operation)(a...); }, argument);
      return read;
    };
  }
};

template <class T> void CopyField(T& to, T& from, const CopyContext& context) {
  if constexpr (isRecord<T>) {  // its references may point into the copied tree
    Declaration target;
    Declaration source;
    to.Declare(target);
    from.Declare(source);
    for (size_t i = 0; i < target.fields.size(); ++i)
      target.fields[i].type->copy(target.fields[i].field, source.fields[i].field, context);
  } else to = from;
}

}  // namespace engine
