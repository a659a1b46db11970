#include "engine/interface/TemplateText.h"
#include <mutex>
#include <nlohmann/json.hpp>
#include <unordered_set>
#include "engine/core/Declaration.h"
#include "engine/interface/Template.h"

namespace engine {

std::string_view Intern(const std::string& text) {
  static std::mutex mutex;
  static auto& texts = *new std::unordered_set<std::string>;  // never destroyed: other static objects may refer to the texts
  std::lock_guard lock(mutex);
  return *texts.insert(text).first;
}

TemplateNode* TemplateNode::Find(std::string_view name) {
  for (auto& [key, value] : members)
    if (key == name) return &value;
  return nullptr;
}

std::string TemplateNode::FieldText() const {  // ReadField.h explains the format of lists
  if (kind != List) return std::string(text);
  std::string result;
  for (auto& [name, item] : members) {
    if (item.kind == List) result += item.FieldText() + rowTerminator;
    else result += std::string(item.text) + itemSeparator;
  }
  if (result.ends_with(itemSeparator)) result.pop_back();
  return result;
}

std::string_view ChildName(std::string_view field) {
  if (field.starts_with("m_")) return field.substr(2);
  return field.starts_with('_') ? field.substr(1) : field;
}

void ThrowErrors(const std::vector<std::string>& errors) {
  if (errors.empty()) return;
  std::string lines;
  for (const std::string& error : errors) lines += (lines.empty() ? "" : "\n") + error;
  throw TemplateError(lines);
}

// ---- parsing

namespace {

using Json = nlohmann::json;

// Walks over the text for the parser, and counts its lines. The parser reads one character past a number before it reports the
// number. So a line break only counts once the next character is read: then a number at the end of a line gets the right line.
struct LineCounter {
  using iterator_category = std::input_iterator_tag;
  using value_type = char;
  using difference_type = std::ptrdiff_t;
  using pointer = const char*;
  using reference = const char&;
  const char* at;
  int* line;
  bool isAfterLineBreak = false;
  const char& operator*() const { return *at; }
  LineCounter& operator++() {
    if (isAfterLineBreak) ++*line;
    isAfterLineBreak = *at == '\n';
    ++at;
    return *this;
  }
  LineCounter operator++(int) {
    LineCounter old = *this;
    ++*this;
    return old;
  }
  bool operator==(const LineCounter& other) const { return at == other.at; }
  bool operator!=(const LineCounter& other) const { return at != other.at; }
};

// Builds the tree of nodes from the events of the JSON parser.
class Builder : public nlohmann::json_sax<Json> {
 public:
  Builder(std::string_view file, const int& line) : file(file), line(line) {}
  TemplateNode root;
  std::string error;

  bool null() override { return AddValue(TemplateNode::None, ""); }
  bool boolean(bool value) override { return AddValue(TemplateNode::Bool, value ? "true" : "false"); }
  bool number_integer(number_integer_t value) override { return AddValue(TemplateNode::Number, std::to_string(value)); }
  bool number_unsigned(number_unsigned_t value) override { return AddValue(TemplateNode::Number, std::to_string(value)); }
  bool number_float(number_float_t, const string_t& text) override { return AddValue(TemplateNode::Number, text); }
  bool string(string_t& text) override { return AddValue(TemplateNode::Text, text); }
  bool binary(binary_t&) override { return false; }
  bool start_object(size_t) override { return Open(TemplateNode::Map); }
  bool end_object() override { return Close(); }
  bool start_array(size_t) override { return Open(TemplateNode::List); }
  bool end_array() override { return Close(); }
  bool key(string_t& text) override {
    if (open.back()->Find(text)) {
      error = "\"" + text + "\" is defined twice";
      return false;
    }
    name = Intern(text);
    return true;
  }
  bool parse_error(size_t, const std::string&, const Json::exception& e) override {
    // Keeps the end of a message such as "[json.exception.parse_error.101] parse error at line 1, column 2: … - unexpected '}'".
    error = e.what();
    if (size_t from = error.find("- "); from != error.npos) error = error.substr(from + 2);
    else if (size_t colon = error.find(": "); colon != error.npos) error = error.substr(colon + 2);
    return false;
  }

 private:
  // These return true, which makes the parser continue.
  bool AddValue(TemplateNode::Kind kind, const std::string& text) {
    Add(kind, text);
    return true;
  }
  bool Open(TemplateNode::Kind kind) {
    open.push_back(&Add(kind, ""));
    return true;
  }
  bool Close() {
    open.pop_back();
    return true;
  }

  TemplateNode& Add(TemplateNode::Kind kind, const std::string& text) {
    TemplateNode node;
    node.kind = kind;
    node.file = file;
    node.line = line;
    node.text = Intern(text);
    if (open.empty()) return root = std::move(node);
    TemplateNode& parent = *open.back();
    const std::string_view key = parent.kind == TemplateNode::Map ? name : "";
    return parent.members.emplace_back(key, std::move(node)).second;
  }

  const std::string_view file;
  const int& line;                  // the line that the parser has reached
  std::vector<TemplateNode*> open;  // lists and maps that enclose the current position
  std::string_view name;            // key of the next member
};

// Returns the position of the quotation mark that ends the string beginning at `start`.
size_t StringEnd(const std::string& text, size_t start) {
  size_t i = start + 1;
  while (i < text.size() && text[i] != '"') i += text[i] == '\\' ? 2 : 1;
  return i;
}

// Returns the position after the comment that begins at `start`; `start` itself if there is no comment.
size_t CommentEnd(const std::string& text, size_t start) {
  if (text[start] != '/') return start;
  const bool isLine = text.compare(start, 2, "//") == 0;
  const bool isBlock = text.compare(start, 2, "/*") == 0;
  if (!isLine && !isBlock) return start;
  const size_t end = text.find(isLine ? "\n" : "*/", start + 2);
  return end == text.npos ? text.size() : end + (isLine ? 1 : 2);
}

// Replaces a comma after the last item by a space, since the library accepts comments, but no trailing commas.
void RemoveTrailingCommas(std::string& text) {
  size_t comma = text.npos;  // position of the last comma, if only blanks and comments have followed it
  size_t i = 0;
  while (i < text.size()) {
    const char c = text[i];
    if (const size_t commentEnd = CommentEnd(text, i); commentEnd > i) {
      i = commentEnd;
      continue;
    }
    if (!std::isspace((unsigned char)c)) {
      if ((c == '}' || c == ']') && comma != text.npos) text[comma] = ' ';
      comma = c == ',' ? i : text.npos;
    }
    i = c == '"' ? StringEnd(text, i) + 1 : i + 1;
  }
}

}  // namespace

TemplateNode ReadNode(std::string text, const std::string& file) {
  RemoveTrailingCommas(text);
  int line = 1;
  Builder builder(Intern(file), line);
  const LineCounter begin{text.data(), &line};
  const LineCounter end{text.data() + text.size(), &line};
  if (!Json::sax_parse(begin, end, &builder, Json::input_format_t::json, /*strict=*/true, /*ignore_comments=*/true))
    throw TemplateError(file + ":" + std::to_string(line) + ": " + builder.error);
  return builder.root;
}

}  // namespace engine
