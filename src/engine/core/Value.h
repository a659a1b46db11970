#pragma once
#include <cstdint>
#include <string>
#include <string_view>
#include <utility>
#include <vector>
#include "engine/core/EnumNames.h"
#include "engine/core/OrderedMap.h"

namespace engine {

// The content of a server's answer, a call's parameters or a settings file: null, a bool, an integer, a double, a text, a list or
// an ordered map of values. Copies are deep.
//   Value call = Value::Map{{"car", id}, {"parts", Value::List{1, 2}}};
//   int64_t price = reply["shop"]["price"].AsLong();  call.Set("c", deviceId);
class Value {
 public:
  enum class Kind : uint8_t { None, Bool, Long, Double, Text, List, Map };
  using List = std::vector<Value>;
  using Map = OrderedMap<std::string, Value>;

  Value(std::nullptr_t = nullptr) {}
  Value(bool value) : kind(Kind::Bool) { data.boolean = value; }
  template <std::integral T>
  requires(!std::is_same_v<T, bool>) Value(T value) : kind(Kind::Long) { data.integer = int64_t(value); }
  Value(double value) : kind(Kind::Double) { data.real = value; }
  Value(float value);  // converts by the decimal digits: 0.1f becomes 0.1
  Value(std::string text);
  Value(std::string_view text) : Value(std::string(text)) {}
  Value(const char* text) : Value(std::string(text)) {}
  template <class E>
  requires std::is_enum_v<E> Value(E value) : Value(EnumNames<E>::Of(value)) {}
  // These constructors are templates, so that the compiler doesn't check for any argument of another type whether it converts to a
  // list or a map.
  template <std::same_as<List> L> Value(L list) { MoveFrom(list); }
  template <std::same_as<Map> M> Value(M map) { MoveFrom(map); }
  Value(const Value& other);
  Value(Value&& other) noexcept : kind(other.kind), data(other.data) { other.kind = Kind::None; }
  Value& operator=(const Value& other) { return *this = Value(other); }
  Value& operator=(Value&& other) noexcept {
    std::swap(kind, other.kind);
    std::swap(data, other.data);
    return *this;
  }
  ~Value() {
    if (kind >= Kind::Text) Free();
  }

  Kind GetKind() const { return kind; }
  bool IsNone() const { return GetKind() == Kind::None; }
  bool IsNumber() const { return GetKind() == Kind::Long || GetKind() == Kind::Double; }
  bool IsText() const { return GetKind() == Kind::Text; }
  bool IsList() const { return GetKind() == Kind::List; }
  bool IsMap() const { return GetKind() == Kind::Map; }

  // Numbers convert to each other; any other mismatch gives false, 0, "" or an empty container.
  bool AsBool() const;
  int64_t AsLong() const;                                // truncates a double; clamps to 64 bits
  int AsInt() const { return int(uint32_t(AsLong())); }  // the lower 32 bits of AsLong, not clamped
  double AsDouble() const;
  float AsFloat() const { return float(AsDouble()); }
  const std::string& AsText() const;  // "" if the value isn't a text: see also ToText
  const List& AsList() const;
  const Map& AsMap() const;
  template <class E> E AsEnum(E defaultValue = {}) const { return EnumNames<E>::Find(AsText()).value_or(defaultValue); }
  std::string ToText() const;  // converts other kinds to text, too: 7 gives "7", and lists and maps become JSON

  // Returns an element of a map or a list; None if it is missing.
  const Value& operator[](std::string_view key) const;
  const Value& operator[](const char* key) const { return (*this)[std::string_view(key)]; }
  const Value& operator[](size_t index) const;
  const Value& operator[](int index) const { return (*this)[size_t(index)]; }
  bool Has(std::string_view key) const;
  size_t Count() const;

  // These functions change a map or list. A None value first becomes an empty one; any other kind throws.
  Map& EditMap();
  List& EditList();
  Value& Set(std::string_view key, Value value);  // adds or replaces a member, and returns it
  Value& Add(Value value);                        // adds an element, and returns it

  friend bool operator==(const Value& a, const Value& b);

 private:
  void MoveFrom(List& list);
  void MoveFrom(Map& map);
  void Free();

  Kind kind = Kind::None;
  // A union is smaller than std::variant, and compiles faster. The value owns its text, list or map.
  union {
    bool boolean;
    int64_t integer;
    double real;
    std::string* text;
    List* list;
    Map* map;
  } data{};
};

// Parses JSON of up to 100 levels. Throws std::invalid_argument with the position of an error.
Value ReadJson(std::string_view text);
std::string WriteJson(const Value& value, bool indented = false);  // keeps the order of members; the double 1 is written as 1.0

}  // namespace engine
