#include "engine/render/ShaderText.h"
#include <algorithm>
#include <sstream>
#include <utility>
#include <vector>

namespace engine {

bool IsInWord(char c) { return std::isalnum(static_cast<unsigned char>(c)) || c == '_'; }

// Calls back for each word: a run of letters, digits and underscores.
template <class F> static void ForEachWord(std::string_view text, F callback) {
  for (size_t at = 0; at < text.size();) {
    size_t end = at;
    while (end < text.size() && IsInWord(text[end])) ++end;
    if (end > at) callback(std::string(text.substr(at, end - at)));
    at = end + 1;  // skips the character after the word, too
  }
}

// Returns whether the lines after a condition are active. It may be "#ifdef ROAD", "#ifndef ROAD", or alternatives:
// "#if defined(ROAD) || defined(TRACK)".
static bool IsTrue(const std::string& condition, const std::set<std::string>& defined) {
  if (condition.find("&&") != condition.npos || condition.find('!') != condition.npos)
    throw std::invalid_argument("shaders may only combine conditions with ||: " + condition);
  bool any = false;
  // Words such as "if" and "defined" are tested, too, but no shader defines them.
  ForEachWord(condition, [&](const std::string& word) { any |= defined.contains(word); });
  const bool isNegated = condition.starts_with("#ifndef");
  return isNegated ? !any : any;
}

namespace {
// Of the branches of an #if, the first one with a true condition is used.
enum class Branches { NoneUsed, CurrentUsed, EarlierUsed };
}  // namespace

// Returns the text without comments and without the lines whose conditions aren't true.
static std::string ActiveLines(const std::string& text, const std::set<std::string>& defined) {
  std::vector<Branches> openIfs;  // the outermost first
  std::istringstream lines(text);
  std::string active;
  for (std::string line; std::getline(lines, line);) {
    line.erase(std::min(line.find("//"), line.size()));  // the comment
    line.erase(line.find_last_not_of(" \r") + 1);        // blanks at the end

    bool isKept = false;
    if (line.starts_with("#line")) isKept = true;  // kept in inactive branches, too, since the following line numbers depend on it
    else if (line.starts_with("#if")) openIfs.push_back(IsTrue(line, defined) ? Branches::CurrentUsed : Branches::NoneUsed);
    else if (line.starts_with("#endif")) openIfs.pop_back();
    else if (line.starts_with("#else") || line.starts_with("#elif")) {
      Branches& branches = openIfs.back();
      if (branches != Branches::NoneUsed) branches = Branches::EarlierUsed;
      else if (line.starts_with("#else") || IsTrue(line, defined)) branches = Branches::CurrentUsed;
    } else isKept = std::ranges::all_of(openIfs, [](Branches branches) { return branches == Branches::CurrentUsed; });

    if (isKept) active += line;
    active += '\n';  // removed lines are replaced by empty lines, so that line numbers stay the same
  }
  return active;
}

namespace {
// A function, or the text between two functions.
struct Section {
  size_t begin;
  size_t end;
  std::string function;  // its name; "" for other text
};
}  // namespace

// Returns the name in a declaration such as "vec3 Air(vec3 way) ".
static std::string FunctionName(std::string_view declaration) {
  const size_t end = declaration.find('(');
  size_t begin = end;
  while (begin > 0 && IsInWord(declaration[begin - 1])) --begin;
  return std::string(declaration.substr(begin, end - begin));
}

// Returns true if the line that ends here begins with '#'.
static bool EndsDirective(const std::string& text, size_t at) {
  return text[at] == '\n' && at > 0 && text[text.rfind('\n', at - 1) + 1] == '#';
}

// Splits the text before and after each function. Example: "uniform float wet; vec3 Air(vec3 way) { … } const float pi = 3.1;" has
// three sections, of which the second is a function.
static std::vector<Section> SplitSections(const std::string& text) {
  std::vector<Section> sections;
  size_t sectionBegin = 0;
  size_t declarationBegin = 0;  // of the last declaration: that of "vec3 Air" at the first brace
  size_t lastVisible = 0;       // last character that isn't a space: for a function, the bracket before its first brace
  int openBraces = 0;
  bool isInFunction = false;
  for (size_t at = 0; at < text.size(); ++at) {
    const char c = text[at];
    if (c == '{') {
      const bool beginsFunction = openBraces == 0 && text[lastVisible] == ')';  // other braces begin a struct or a uniform block
      if (beginsFunction) {
        sections.push_back({.begin = sectionBegin, .end = declarationBegin});
        sections.push_back(
            {.begin = declarationBegin, .end = at, .function = FunctionName(std::string_view(text).substr(declarationBegin))});
        isInFunction = true;
      }
      ++openBraces;
    }

    if (c == '}') {
      --openBraces;
      if (openBraces == 0 && isInFunction) {
        sections.back().end = sectionBegin = declarationBegin = at + 1;
        isInFunction = false;
      }
    }

    if (openBraces == 0 && (c == ';' || EndsDirective(text, at))) declarationBegin = at + 1;
    if (!std::isspace(static_cast<unsigned char>(c))) lastVisible = at;
  }
  sections.push_back({.begin = sectionBegin, .end = text.size()});
  return sections;
}

static std::string_view TextOf(const Section& section, const std::string& text) {
  return std::string_view(text).substr(section.begin, section.end - section.begin);
}

// Returns for each section whether it is needed: all text between functions, the functions that main calls, and those that these
// call.
static std::vector<bool> FindUsedSections(const std::vector<Section>& sections, const std::string& text) {
  std::set<std::string> usedNames{"main"};
  std::vector<bool> isUsed(sections.size());
  bool hasFoundMore;
  do {  // repeated, since a function may call another one that stands before it
    hasFoundMore = false;
    for (size_t i = 0; i < sections.size(); ++i) {
      if (isUsed[i] || !(sections[i].function.empty() || usedNames.contains(sections[i].function))) continue;
      isUsed[i] = true;
      hasFoundMore = true;
      ForEachWord(TextOf(sections[i], text), [&](std::string word) { usedNames.insert(std::move(word)); });
    }
  } while (hasFoundMore);
  return isUsed;
}

std::string Preprocess(const std::string& text, const std::set<std::string>& defined) {
  const std::string active = ActiveLines(text, defined);
  const std::vector<Section> sections = SplitSections(active);
  const std::vector<bool> isUsed = FindUsedSections(sections, active);
  std::string result;
  for (size_t i = 0; i < sections.size(); ++i) {
    const std::string_view section = TextOf(sections[i], active);
    if (isUsed[i]) result += section;
    else result.append(size_t(std::ranges::count(section, '\n')), '\n');  // keeps the line numbers
  }
  return result;
}

}  // namespace engine
