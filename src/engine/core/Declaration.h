#pragma once
#include <optional>
#include <span>
#include <tuple>
#include "engine/core/EnumNames.h"
#include "engine/core/Maths.h"
#include "engine/core/Scene.h"
#include "engine/core/Text.h"

// Include this only in source files that define a Declare function:
//   void Door::Declare(Declaration& d) {
//     Component::Declare(d);
//     FIELD(hinge);
//     OPTIONAL(bell);                                 a reference that a template may lack
//     CALL(Open);
//   }
#define FIELD(member) d.Field(#member, member)
#define OPTIONAL(member) d.Field(#member, member, true)
#define CALL(operation) d.Call<&std::remove_reference_t<decltype(*this)>::operation>(#operation)

namespace engine {

struct Copying;                                             // state of copying an object tree
Object* TwinOf(const Copying& copying, Identity original);  // the original's copy; null if the original isn't part of that tree

template <class T> void CopyField(T& to, T& from, const Copying& copying);
template <class T> void CopyField(Ref<T>& to, Ref<T>& from, const Copying& copying) {
  Object* twin = from ? TwinOf(copying, from.Id()) : nullptr;
  to = twin ? Ref<T>(dynamic_cast<T*>(twin)) : from;
}
template <class T> void CopyField(std::vector<T>& to, std::vector<T>& from, const Copying& copying) {
  to.resize(from.size());
  for (size_t i = 0; i < from.size(); ++i) CopyField(to[i], from[i], copying);
}

// The text of a list has `listMark` between its items; a list of lists has `rowMark` after each inner list.
inline constexpr char listMark = '\x1f', rowMark = '\x1e';
std::vector<std::string_view> Items(std::string_view text);
// exactly as many as the span holds, separated by `listMark` or commas
bool ReadNumbers(std::string_view text, std::span<float> numbers);

// Field types with a text format of their own
struct Colour;
class Curve;
bool ReadField(Colour& to, std::string_view text, SceneObject&);  // "accent", "white/50" (percent), "#RRGGBB", "#RRGGBBAA"
bool ReadField(Curve& to, std::string_view text, SceneObject&);
bool ReadField(Vector2& to, std::string_view text, SceneObject&);  // one number sets both
bool ReadField(Vector4& to, std::string_view text, SceneObject&);  // left, top, right, bottom; 1 or 2 numbers are repeated
template <class T> bool ReadField(std::vector<T>& to, std::string_view text, SceneObject& near);
template <class T>
bool ReadField(std::vector<Ref<T>>& to, std::string_view text, SceneObject& near);  // also "Rows/*" and "*": all children

// Reads a field from the text of a template. A reference is written as the name or path of the nearest descendant.
template <class T> bool ReadField(T& to, std::string_view text, SceneObject&) {
  if constexpr (std::is_same_v<T, std::string>) {
    to = text;
    return true;
  } else if constexpr (std::is_same_v<T, bool>) {
    to = text == "true";
    return to || text == "false";
  } else if constexpr (std::is_enum_v<T>) {
    auto value = EnumNames<T>::Find(text);
    return value && (to = *value, true);
  } else if constexpr (std::is_arithmetic_v<T>) return ReadNumber(text, to);
  else if constexpr (std::is_same_v<T, Vector3> ||
      std::is_same_v<T, Quaternion>) {  // "x, y, z" or one number for all; a rotation as Euler angles, or one angle about z
    Vector3 parts;
    if (float one; ReadNumbers(text, {&one, 1})) parts = std::is_same_v<T, Vector3> ? Vector3(one) : Vector3(0, 0, one);
    else if (!ReadNumbers(text, {&parts.x, 3})) return false;
    if constexpr (std::is_same_v<T, Vector3>) to = parts;
    else to = Euler(parts);
    return true;
  } else return false;
}
template <class T> bool ReadField(Ref<T>& to, std::string_view text, SceneObject& near) {
  Ref<SceneObject> child = near.Nearest(text);
  if constexpr (std::is_same_v<T, SceneObject>) to = child;
  else to = child ? child->Get<T>() : nullptr;
  return bool(to);
}
template <class T> bool ReadField(std::optional<T>& to, std::string_view text, SceneObject& near) {
  return ReadField(to.emplace(), text, near);
}

template <class T> bool ReadField(std::vector<T>& to, std::string_view text, SceneObject& near) {
  to.clear();
  for (std::string_view item : Items(text))
    if (!ReadField(to.emplace_back(), item, near)) return false;
  return true;
}
template <class T> bool ReadField(std::vector<Ref<T>>& to, std::string_view text, SceneObject& near) {
  to.clear();
  for (std::string_view item : Items(text)) {
    if (!item.ends_with('*')) {
      if (!ReadField(to.emplace_back(), item, near)) return false;
      continue;
    }
    Ref<SceneObject> parent = item == "*" ? &near : near.Nearest(item.substr(0, item.size() - 2)).Get();
    if (!parent) return false;
    for (auto& child : parent->Children())
      if constexpr (std::is_same_v<T, SceneObject>) to.push_back(child.get());
      else if (Ref<T> part = child->template Get<T>()) to.push_back(part);
  }
  return true;
}

// How fields of one type are copied and loaded.
struct FieldType {
  void (*copy)(void* to, void* from, const Copying& copying);
  bool (*read)(void* to, std::string_view text, SceneObject& near);  // false if the text can't be parsed
  bool isReference;                                   // if a template leaves the field out, the child of the same name is used
  void (*parts)(void* record, class Declaration& d);  // declares the fields of a record; null for other types
  const std::type_info& type;                         // of a reference: the class that it refers to
  // element of a list of records, which grows to hold it; null for other types
  void* (*record)(void* list, size_t index, const FieldType*& its);
};
template <class T> struct Referred { using Type = T; };
template <class T> struct Referred<Ref<T>> { using Type = T; };
template <class T> inline constexpr bool isReference = !std::is_same_v<T, typename Referred<T>::Type>;
template <class T> inline constexpr bool isRecord = requires(T t, Declaration& d) { t.Declare(d); };
template <class T> inline constexpr bool isRecordList = false;
template <class T> inline constexpr bool isRecordList<std::vector<T>> = isRecord<T>;
template <class T> void* RecordOf(void* list, size_t index, const FieldType*& its);

template <class T> constexpr FieldType TypeOfField() {
  void (*parts)(void*, Declaration&) = nullptr;
  if constexpr (isRecord<T>) parts = [](void* record, Declaration& d) { static_cast<T*>(record)->Declare(d); };
  void* (*record)(void*, size_t, const FieldType*&) = nullptr;
  if constexpr (isRecordList<T>) record = &RecordOf<T>;
  return {[](void* to, void* from, const Copying& c) { CopyField(*static_cast<T*>(to), *static_cast<T*>(from), c); },
      [](void* to, std::string_view text, SceneObject& near) { return ReadField(*static_cast<T*>(to), text, near); },
      isReference<T>, parts, typeid(typename Referred<T>::Type), record};
}
template <class T> inline constexpr FieldType fieldType = TypeOfField<T>();

template <class T> void* RecordOf(void* list, size_t index, const FieldType*& its) {
  T& records = *static_cast<T*>(list);
  if (records.size() <= index) records.resize(index + 1);
  its = &fieldType<typename T::value_type>;
  return &records[index];
}

// The fields and operations of a component: one list for loading, copying and checking.
class Declaration {
 public:
  struct Entry {
    std::string_view name;
    void* field;
    const FieldType* type;
    bool optional;
  };
  struct Operation {
    std::string_view name;
    bool (*call)(Component* c, std::string_view argument);
  };
  std::vector<Entry> fields;
  std::vector<Operation> operations;
  bool whole = false;  // set by Component::Declare; false if an override doesn't call its base

  template <class T> void Field(std::string_view name, T& field, bool optional = false) {
    Add({name, &field, &fieldType<T>, optional});
  }
  template <auto Operation> void Call(std::string_view name) { AddOperation(name, Caller<Operation>(Operation)); }

  void Field(std::string_view name, float& field);  // the most frequent types are instantiated only once
  void Field(std::string_view name, std::string& field);
  void Field(std::string_view name, bool& field);
  void Field(std::string_view name, int& field);

 private:
  void Add(const Entry& entry);
  void AddOperation(std::string_view name, bool (*call)(Component* c, std::string_view argument));
  template <auto Operation, class C, class... A> static auto Caller(void (C::*)(A...)) {
    static_assert(sizeof...(A) < 2, "an operation called by name takes one argument at most");
    return +[](Component* c, [[maybe_unused]] std::string_view text) {
      std::tuple<std::decay_t<A>...> argument;
      bool read = (ReadField(std::get<std::decay_t<A>>(argument), text, *c->object) && ...);
      if (read) std::apply([&](auto&... a) { (static_cast<C*>(c)->*Operation)(a...); }, argument);
      return read;
    };
  }
};

template <class T> void CopyField(T& to, T& from, const Copying& copying) {
  if constexpr (requires(Declaration & d) { to.Declare(d); }) {  // a record, whose references may point into the copied tree
    Declaration a, b;
    to.Declare(a);
    from.Declare(b);
    for (size_t i = 0; i < a.fields.size(); ++i) a.fields[i].type->copy(a.fields[i].field, b.fields[i].field, copying);
  } else to = from;
}

}  // namespace engine
