#include "engine/render/ShaderText.h"
#include <algorithm>
#include <cctype>
#include <sstream>
#include <stdexcept>
#include <utility>
#include <vector>

namespace engine {

// ---- words

size_t WordEnd(std::string_view text, size_t begin) {
  size_t end = begin;
  while (end < text.size() && (std::isalnum(static_cast<unsigned char>(text[end])) || text[end] == '_')) ++end;
  return end;
}

static std::vector<std::string> WordsIn(std::string_view text) {
  std::vector<std::string> words;
  for (size_t at = 0; at < text.size();) {
    const size_t end = WordEnd(text, at);
    if (end > at) words.emplace_back(text.substr(at, end - at));
    at = end + 1;  // the character at `end` doesn't belong to a word
  }
  return words;
}

// ---- conditions

// Returns whether the lines after a condition are active. It may be "#ifdef ROAD", "#ifndef ROAD", or alternatives:
// "#if defined(ROAD) || defined(TRACK)".
static bool IsTrue(const std::string& condition, const std::set<std::string>& defined) {
  if (condition.find("&&") != condition.npos || condition.find('!') != condition.npos)
    throw std::invalid_argument("shaders may only combine conditions with ||: " + condition);
  // The words "if" and "defined" are looked up, too, but they are never among the defined names.
  const bool isAnyDefined = std::ranges::any_of(WordsIn(condition), [&](auto& word) { return defined.contains(word); });
  const bool isNegated = condition.starts_with("#ifndef");
  return isNegated ? !isAnyDefined : isAnyDefined;
}

// Which branch of an #if is used: the first one with a true condition.
enum class UsedBranch { None, Current, Earlier };

static bool IsCondition(const std::string& line) {
  return line.starts_with("#if") || line.starts_with("#elif") || line.starts_with("#else") || line.starts_with("#endif");
}

// Updates the list of the #if blocks that contain the next line. The outermost block is the first one.
static void ApplyCondition(const std::string& line, const std::set<std::string>& defined, std::vector<UsedBranch>& openIfs) {
  if (line.starts_with("#endif")) {
    openIfs.pop_back();
    return;
  }
  if (line.starts_with("#if")) openIfs.push_back(UsedBranch::None);
  UsedBranch& used = openIfs.back();
  if (used != UsedBranch::None) used = UsedBranch::Earlier;
  else if (line.starts_with("#else") || IsTrue(line, defined)) used = UsedBranch::Current;
}

// Returns the text without comments and without inactive lines. These are replaced by empty lines, so that line numbers stay the
// same.
static std::string ActiveLines(const std::string& text, const std::set<std::string>& defined) {
  std::string active;
  std::vector<UsedBranch> openIfs;
  std::istringstream lines(text);
  for (std::string line; std::getline(lines, line);) {
    line.erase(std::min(line.find("//"), line.size()));  // the comment
    line.erase(line.find_last_not_of(" \r") + 1);        // blanks at the end

    const bool isActive = std::ranges::all_of(openIfs, [](UsedBranch used) { return used == UsedBranch::Current; });
    const bool setsLineNumber = line.starts_with("#line");  // needed in inactive branches, too, for the lines after them
    if (IsCondition(line)) ApplyCondition(line, defined, openIfs);
    else if (isActive || setsLineNumber) active += line;
    active += '\n';
  }
  return active;
}

// ---- functions

namespace {
// A function, or the text between two functions.
struct Section {
  std::string_view text;
  std::string function;  // its name; "" for other text
  bool isUsed = false;
};
}  // namespace

// Returns "Air" for "vec3 Air(vec3 way) { … }".
static std::string FunctionName(std::string_view function) {
  const std::vector<std::string> words = WordsIn(function.substr(0, function.find('(')));
  return words.empty() ? "" : words.back();
}

// Returns true if the line that ends here begins with '#'.
static bool EndsDirective(std::string_view text, size_t at) {
  return text[at] == '\n' && at > 0 && text[text.rfind('\n', at - 1) + 1] == '#';
}

// Returns true if a function's parameters stand before this brace. Other braces begin a struct or a uniform block.
static bool BeginsFunctionBody(std::string_view text, size_t brace) {
  const size_t before = text.substr(0, brace).find_last_not_of(" \t\n");
  return before != text.npos && text[before] == ')';
}

// Returns the position after the matching closing brace.
static size_t BlockEnd(std::string_view text, size_t openingBrace) {
  int depth = 0;
  for (size_t at = openingBrace; at < text.size(); ++at) {
    if (text[at] == '{') ++depth;
    if (text[at] == '}') --depth;
    if (depth == 0) return at + 1;
  }
  return text.size();
}

// Splits the text before and after each function. Example: "uniform float wet; vec3 Air(vec3 way) { … } const float pi = 3.1;" has
// three sections, of which the second is a function.
static std::vector<Section> SplitSections(std::string_view text) {
  std::vector<Section> sections;
  size_t sectionBegin = 0;
  size_t declarationBegin = 0;  // of the latest declaration at the top level, which may turn out to be a function
  for (size_t at = 0; at < text.size();) {
    if (text[at] != '{') {
      if (text[at] == ';' || EndsDirective(text, at)) declarationBegin = at + 1;
      ++at;
      continue;
    }

    const size_t blockEnd = BlockEnd(text, at);
    if (BeginsFunctionBody(text, at)) {
      const std::string_view function = text.substr(declarationBegin, blockEnd - declarationBegin);
      sections.push_back({.text = text.substr(sectionBegin, declarationBegin - sectionBegin)});
      sections.push_back({.text = function, .function = FunctionName(function)});
      sectionBegin = declarationBegin = blockEnd;
    }
    at = blockEnd;
  }
  sections.push_back({.text = text.substr(sectionBegin)});
  return sections;
}

// Marks all text between functions, the functions that main calls, and those that these call.
static void MarkUsedSections(std::vector<Section>& sections) {
  std::set<std::string> usedNames{"main"};
  bool hasFoundMore = true;
  while (hasFoundMore) {  // repeated, since a function may call a function that is defined before it
    hasFoundMore = false;
    for (Section& section : sections) {
      const bool isNeeded = section.function.empty() || usedNames.contains(section.function);
      if (!isNeeded || section.isUsed) continue;
      section.isUsed = true;
      hasFoundMore = true;
      for (std::string& word : WordsIn(section.text)) usedNames.insert(std::move(word));
    }
  }
}

std::string Preprocess(const std::string& text, const std::set<std::string>& defined) {
  const std::string active = ActiveLines(text, defined);
  std::vector<Section> sections = SplitSections(active);
  MarkUsedSections(sections);

  std::string result;
  for (const Section& section : sections) {
    if (section.isUsed) result += section.text;
    else result.append(size_t(std::ranges::count(section.text, '\n')), '\n');  // keeps the line numbers
  }
  return result;
}

}  // namespace engine
