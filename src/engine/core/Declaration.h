#pragma once
#include <string>
#include <string_view>
#include <typeinfo>
#include <vector>
#include "engine/core/ReadField.h"
#include "engine/core/Scene.h"

// A Declaration lists the fields of a component as untyped pointers. Each has a FieldType, which knows how to copy and load it.
// Include this only in source files that define a Declare function:
//   void Door::Declare(Declaration& d) {
//     Component::Declare(d);
//     FIELD(hinge);
//     OPTIONAL(bell);  // a reference that a template may leave out
//     CALL(Open);
//   }
#define FIELD(member) d.Field(#member, member)
#define OPTIONAL(member) d.OptionalField(#member, member)
// CALL(Open) becomes d.Call<&Door::Open>("Open")
#define CALL(operation) d.Call<&std::remove_reference_t<decltype(*this)>::operation>(#operation)

namespace engine {

// ---- copying

struct CopyContext;                                             // state of copying an object tree
Object* CopyOf(const CopyContext& context, Identity original);  // the original's copy; null if the original isn't part of that tree

// Copies a plain value, or a record field by field. Defined at the end of this file, since it needs the class Declaration. `from`
// isn't const, since Declare isn't.
template <class T> void CopyField(T& to, T& from, const CopyContext& context);
// Copies a reference. If it refers to an object of the copied tree, the new reference refers to that object's copy.
template <class T> void CopyField(Ref<T>& to, Ref<T>& from, const CopyContext& context) {
  Object* copy = from ? CopyOf(context, from.Id()) : nullptr;
  to = copy ? Ref<T>(dynamic_cast<T*>(copy)) : from;
}
template <class T> void CopyField(std::vector<T>& to, std::vector<T>& from, const CopyContext& context) {
  to.resize(from.size());
  for (size_t i = 0; i < from.size(); ++i) CopyField(to[i], from[i], context);
}

// ---- types of fields

// How fields of one type are copied and loaded. Pointers to fields are untyped, so that a component can list fields of all types.
struct FieldType {
  void (*copy)(void* to, void* from, const CopyContext& context);
  bool (*read)(void* to, std::string_view text, SceneObject& owner);  // see ReadField.h

  bool isReference;            // true for a Ref. If a template leaves it out, it refers to the child with the field's name
  const std::type_info& type;  // type of the field; for a reference: the class that it refers to

  // For records, null for other types: declares the fields of a record.
  void (*declareRecord)(void* record, class Declaration& d);

  // For lists of records, null for other types:
  const FieldType* recordType;                  // type of the elements
  void* (*recordAt)(void* list, size_t index);  // returns an element; first extends the list if it is too short
};

template <class T> inline constexpr bool isRef = false;
template <class T> inline constexpr bool isRef<Ref<T>> = true;
template <class T> struct Referent { using Type = T; };  // the class that a Ref refers to; for other types the type itself
template <class T> struct Referent<Ref<T>> { using Type = T; };

// A record is a struct with a Declare function of its own. Templates write it as { "time": 1, "name": "start" }, and lists of
// records as [{ "time": 1 }, { "time": 2 }].
template <class T> inline constexpr bool isRecord = requires(T t, Declaration& d) { t.Declare(d); };
template <class T> inline constexpr bool isRecordList = false;
template <class T> inline constexpr bool isRecordList<std::vector<T>> = isRecord<T>;

template <class T> constexpr FieldType MakeFieldType();
template <class T> inline constexpr FieldType fieldType = MakeFieldType<T>();

template <class T> constexpr FieldType MakeFieldType() {
  FieldType result{
      .copy = [](void* to, void* from, const CopyContext& c) { CopyField(*static_cast<T*>(to), *static_cast<T*>(from), c); },
      .read = [](void* to, std::string_view text, SceneObject& owner) { return ReadField(*static_cast<T*>(to), text, owner); },
      .isReference = isRef<T>,
      .type = typeid(typename Referent<T>::Type),
      .declareRecord = nullptr,
      .recordType = nullptr,
      .recordAt = nullptr,
  };
  if constexpr (isRecord<T>) result.declareRecord = [](void* record, Declaration& d) { static_cast<T*>(record)->Declare(d); };
  if constexpr (isRecordList<T>) {
    result.recordType = &fieldType<typename T::value_type>;
    result.recordAt = [](void* list, size_t index) -> void* {
      T& records = *static_cast<T*>(list);
      if (records.size() <= index) records.resize(index + 1);
      return &records[index];
    };
  }
  return result;
}

// ---- the declaration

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
    bool (*call)(Component* c, std::string_view argument);  // returns false if the argument can't be read
  };

  std::vector<Entry> fields;
  std::vector<Operation> operations;
  bool isComplete = false;  // set by Component::Declare; false if an override doesn't call its base

  template <class T> void Field(std::string_view name, T& field) { Add({name, &field, &fieldType<T>}); }
  void Field(std::string_view name, float& field);  // the most frequent types are instantiated only once
  void Field(std::string_view name, std::string& field);
  void Field(std::string_view name, bool& field);
  void Field(std::string_view name, int& field);
  template <class T> void OptionalField(std::string_view name, T& field) {
    Add({name, &field, &fieldType<T>, /*isOptional=*/true});
  }
  template <auto Function> void Call(std::string_view name) { AddOperation(name, MakeCaller<Function>(Function)); }

  // Copies the values of all fields from another object of the same class. other: that object's declaration
  void CopyFieldsFrom(const Declaration& other, const CopyContext& context) const;

 private:
  void Add(const Entry& entry);
  void AddOperation(std::string_view name, bool (*call)(Component* c, std::string_view argument));
  // Returns the function for Operation::call. The parameter isn't used: its type tells the compiler the class and the argument of
  // the operation.
  template <auto Function, class C> static auto MakeCaller(void (C::*)()) {
    return +[](Component* c, std::string_view) {
      (static_cast<C*>(c)->*Function)();
      return true;
    };
  }
  template <auto Function, class C, class A> static auto MakeCaller(void (C::*)(A)) {
    return +[](Component* c, std::string_view text) {
      std::decay_t<A> argument{};
      if (!ReadField(argument, text, *c->object)) return false;
      (static_cast<C*>(c)->*Function)(argument);
      return true;
    };
  }
};

template <class T> void CopyField(T& to, T& from, const CopyContext& context) {
  if constexpr (isRecord<T>) {  // copied field by field, since references in the record may point into the copied tree
    Declaration target;
    Declaration source;
    to.Declare(target);
    from.Declare(source);
    target.CopyFieldsFrom(source, context);
  } else to = from;
}

}  // namespace engine
