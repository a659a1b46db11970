#include "engine/text/Fonts.h"
#include <ft2build.h>
#include <algorithm>
#include <array>
#include <cmath>
#include <cstdlib>
#include <deque>
#include <filesystem>
#include <map>
#include <sstream>
#include <stdexcept>
#include FT_FREETYPE_H
#include FT_GLYPH_H
#include FT_OUTLINE_H
#include FT_STROKER_H
#include <hb-ot.h>
#include <hb.h>
#include "engine/core/Assets.h"
#include "engine/core/Text.h"

namespace engine {

static std::deque<Font> openFonts;  // a deque, since pointers to its elements stay valid when it grows
using FontTable = std::array<std::array<std::vector<Font*>, 2>, 2>;  // by family and weight

FT_Library Fonts::Library() {
  static FT_Library library = [] {
    FT_Library newLibrary;
    FT_Init_FreeType(&newLibrary);
    return newLibrary;
  }();
  return library;
}

bool Font::Has(char32_t character) const { return FT_Get_Char_Index(face, character) != 0; }

// Returns the paths of all installed fonts, by file name.
static std::map<std::string, std::string> FindInstalledFonts() {
  std::map<std::string, std::string> found;
  const char* dataFolders = std::getenv("XDG_DATA_DIRS");
  const char* home = std::getenv("HOME");
  std::stringstream folders((home ? std::string(home) + "/.local/share:" : "") +
      (dataFolders && *dataFolders ? dataFolders : "/usr/local/share:/usr/share"));
  for (std::string folder; std::getline(folders, folder, ':');) {
    std::error_code ignored;
    for (auto& file : std::filesystem::recursive_directory_iterator(
             folder + "/fonts", std::filesystem::directory_options::skip_permission_denied, ignored))
      found.emplace(file.path().filename(), file.path());
  }
  return found;
}

static Font* Open(const std::string& path, float sizeFactor) {
  Font& font = openFonts.emplace_back();
  if (FT_New_Face(Fonts::Library(), path.c_str(), 0, &font.face)) throw std::runtime_error("no font can be read from " + path);
  hb_blob_t* blob = hb_blob_create_from_file(path.c_str());
  hb_face_t* face = hb_face_create(blob, 0);
  font.shaper = hb_font_create(face);
  hb_face_destroy(face);
  hb_blob_destroy(blob);
  font.unitsPerEm = float(font.face->units_per_EM);
  font.sizeFactor = sizeFactor;
  font.index = int(openFonts.size());
  if (!FT_Load_Char(font.face, 'H', FT_LOAD_NO_SCALE))
    font.capHeight = float(font.face->glyph->metrics.horiBearingY) / font.unitsPerEm;
  return &font;
}

static constexpr const char* listFile = "fonts.txt";

static eFont FamilyNamed(const std::string& name) {
  for (const EnumName& family : EnumNames<eFont>::All())
    if (EqualIgnoringCase(family.name, name)) return eFont(family.value);
  throw std::runtime_error(std::string(listFile) + ": unknown family " + name);
}

// Each line of the list names a family, a weight and its font files; see assets/fonts.txt.
static FontTable Load() {
  FontTable table;
  const auto installed = FindInstalledFonts();
  std::map<std::string, Font*> opened;  // by entry of the list, since several lines name the same font
  std::istringstream list(ReadAsset(listFile));
  for (std::string line; std::getline(list, line);) {
    std::stringstream fields(line);
    std::string family, weight, entry;
    if (!(fields >> family >> weight) || family == "//") continue;  // an empty line, or a comment
    std::vector<Font*>& fonts = table[size_t(FamilyNamed(family))][weight == "bold"];
    while (fields >> entry) {  // "NotoSans-Bold.ttf" or "NotoSansCJK-Bold.ttc*0.9"
      const size_t star = entry.find('*');
      const std::string fileName = entry.substr(0, star);
      const float sizeFactor = star == entry.npos ? 1 : std::strtof(&entry[star + 1], nullptr);
      const auto file = installed.find(fileName);
      if (file == installed.end()) continue;  // not installed: tries the next font
      Font*& font = opened[entry];
      if (!font) font = Open(file->second, sizeFactor);
      fonts.push_back(font);
    }
    if (fonts.empty())
      throw std::runtime_error(std::string(listFile) + ": none of the fonts for " + family + " " + weight + " is installed");
  }
  return table;
}

const Font& Fonts::For(eFont family, bool bold, char32_t character) {
  static const FontTable table = Load();
  const std::vector<Font*>& fonts = table[size_t(family)][bold];
  for (Font* font : fonts)
    if (font->Has(character)) return *font;
  return *fonts.at(0);
}

bool Fonts::HaveAll(eFont family, bool bold, std::string_view text) {
  while (!text.empty()) {
    const size_t tagEnd = text.front() == '<' ? text.find('>') : text.npos;
    if (tagEnd != text.npos) {  // skips a tag
      text.remove_prefix(tagEnd + 1);
      continue;
    }
    const char32_t c = TakeCharacter(text);
    const bool needsGlyph = c >= U' ';  // control characters need none
    if (needsGlyph && !For(family, bold, c).Has(c)) return false;
  }
  return true;
}

GlyphBitmap Fonts::Rasterize(const Font& font, uint32_t glyph, float size, float shift, float outline) {
  GlyphBitmap result;
  // The library's lengths are 1/64 pixel. At 72 dots per inch, a point is a pixel.
  FT_Set_Char_Size(font.face, 0, FT_F26Dot6(std::lround(size * 64)), 72, 72);
  FT_Glyph image;
  if (FT_Load_Glyph(font.face, glyph, FT_LOAD_NO_BITMAP | FT_LOAD_TARGET_LIGHT) || FT_Get_Glyph(font.face->glyph, &image))
    return result;
  if (outline > 0) {
    FT_Stroker stroker;
    FT_Stroker_New(Library(), &stroker);
    const FT_Fixed penRadius = FT_Fixed(outline * 64);  // the whole width, since the outline lies outside of the glyph
    FT_Stroker_Set(stroker, penRadius, FT_STROKER_LINECAP_ROUND, FT_STROKER_LINEJOIN_ROUND, 0);
    FT_Glyph_StrokeBorder(&image, stroker, /*inside=*/false, /*destroy=*/true);
    FT_Stroker_Done(stroker);
  }
  FT_Vector offset{FT_Pos(shift * 64), 0};
  if (!FT_Glyph_To_Bitmap(&image, FT_RENDER_MODE_NORMAL, &offset, /*destroy=*/true)) {
    const auto* rendered = reinterpret_cast<FT_BitmapGlyph>(image);
    const FT_Bitmap& bitmap = rendered->bitmap;
    // A transparent border keeps the edges smooth if the picture is scaled.
    const int width = int(bitmap.width) + 2, height = int(bitmap.rows) + 2;
    result = {.width = width,
        .height = height,
        .left = rendered->left - 1,
        .top = rendered->top + 1,
        .coverage = std::vector<uint8_t>(size_t(width * height))};
    for (int y = 0; y < height - 2; ++y)
      std::copy_n(bitmap.buffer + y * bitmap.pitch, bitmap.width, &result.coverage[size_t((y + 1) * width + 1)]);
  }
  FT_Done_Glyph(image);
  return result;
}

}  // namespace engine
