// Conversion of PNG and JPEG files to textures, and back.
#include <jpeglib.h>
#include <png.h>
#include <csetjmp>
#include <cstring>
#include "engine/core/Log.h"
#include "engine/render/Texture.h"

namespace engine {

// Files from outside might need too much memory: 64 million pixels take 256 MB.
static bool IsTooLarge(int64_t width, int64_t height) {
  constexpr int64_t maxPixels = 64 << 20;
  return std::max(width, height) > Texture::maxSize || width * height > maxPixels;
}

static Owned<Texture> DecodePng(std::span<const uint8_t> file, std::string& error) {
  png_image image{};
  image.version = PNG_IMAGE_VERSION;
  Owned<Texture> texture;
  if (png_image_begin_read_from_memory(&image, file.data(), file.size())) {
    image.format = PNG_FORMAT_RGBA;
    if (IsTooLarge(image.width, image.height)) {
      png_image_free(&image);
      error = "it is too large";
      return nullptr;
    }
    texture = Texture::Create(int(image.width), int(image.height));
    const int stride = -int(image.width) * 4;  // bytes per row; negative, since the first row of the file becomes the last one
    if (!png_image_finish_read(&image, nullptr, texture->pixels.data(), stride, nullptr)) texture = nullptr;
  }
  if (!texture) error = image.message;
  return texture;
}

struct JpegError : jpeg_error_mgr {
  std::jmp_buf jumpTarget;
  char text[JMSG_LENGTH_MAX] = "";
};

// Returns false after an error: the library jumps back to setjmp. That leaves changed local variables undefined and calls no
// destructors, so the caller owns everything that needs one.
static bool ReadJpeg(jpeg_decompress_struct& jpeg, JpegError& errors, std::span<const uint8_t> file, Owned<Texture>& texture) {
  if (setjmp(errors.jumpTarget)) return false;
  jpeg_create_decompress(&jpeg);
  jpeg_mem_src(&jpeg, file.data(), file.size());
  jpeg_read_header(&jpeg, TRUE);
  jpeg.out_color_space = JCS_EXT_RGBA;
  if (IsTooLarge(jpeg.image_width, jpeg.image_height)) {
    std::strcpy(errors.text, "it is too large");
    return false;
  }
  jpeg_start_decompress(&jpeg);
  texture = Texture::Create(int(jpeg.output_width), int(jpeg.output_height));
  while (jpeg.output_scanline < jpeg.output_height) {
    auto* line = reinterpret_cast<JSAMPLE*>(&texture->At(0, int(jpeg.output_height - jpeg.output_scanline) - 1));
    jpeg_read_scanlines(&jpeg, &line, 1);
  }
  jpeg_finish_decompress(&jpeg);
  return true;
}

static Owned<Texture> DecodeJpeg(std::span<const uint8_t> file, std::string& error) {
  Owned<Texture> texture;
  JpegError errors;
  jpeg_decompress_struct jpeg{};
  jpeg.err = jpeg_std_error(&errors);
  errors.error_exit = [](j_common_ptr all) {
    auto* e = static_cast<JpegError*>(all->err);
    all->err->format_message(all, e->text);
    std::longjmp(e->jumpTarget, 1);
  };
  errors.output_message = [](j_common_ptr) {};  // otherwise the library would print warnings
  const bool isRead = ReadJpeg(jpeg, errors, file, texture);
  jpeg_destroy_decompress(&jpeg);
  if (isRead) return texture;
  error = errors.text;
  return nullptr;
}

Owned<Texture> Texture::Decode(std::span<const uint8_t> file, std::string name) {
  const bool isPng = file.size() > 8 && file[0] == 0x89 && file[1] == 'P';
  const bool isJpeg = file.size() > 3 && file[0] == 0xFF && file[1] == 0xD8;
  std::string error = "it is neither PNG nor JPEG";
  Owned<Texture> texture;
  if (isPng) texture = DecodePng(file, error);
  else if (isJpeg) texture = DecodeJpeg(file, error);
  if (!texture) {
    LogWarning("the picture " + name + " can't be read: " + error);
    return nullptr;
  }
  texture->name = std::move(name);
  texture->wrap = TextureWrap::Clamp;  // otherwise its lower edge would be blended with the upper edge
  return texture;
}

// ---- encoding

// Both libraries report errors by a function that must not return. While encoding, it throws, and the owners below free the memory.

static void RequirePixels(const Texture& texture) {
  if (texture.Kind() != TextureKind::Flat || texture.pixels.empty())
    throw std::logic_error("the texture " + texture.name + " can't be saved, since it isn't 2D or has no pixels");
}

namespace {

struct PngWriter {
  png_structp png;
  png_infop info = nullptr;
  PngWriter()
      : png(png_create_write_struct(
            PNG_LIBPNG_VER_STRING, nullptr, [](png_structp, png_const_charp text) { throw std::runtime_error(text); }, nullptr)) {
    if (png) info = png_create_info_struct(png);
    if (!info) throw std::bad_alloc();
  }
  ~PngWriter() { png_destroy_write_struct(&png, &info); }
};

struct JpegWriter {
  jpeg_compress_struct jpeg{};
  jpeg_error_mgr errors;
  unsigned char* data = nullptr;  // the encoded file, allocated by the library
  unsigned long size = 0;
  JpegWriter() {
    jpeg.err = jpeg_std_error(&errors);
    errors.error_exit = [](j_common_ptr) { throw std::runtime_error("the picture can't be encoded as JPEG"); };
    jpeg_create_compress(&jpeg);
    jpeg_mem_dest(&jpeg, &data, &size);
  }
  ~JpegWriter() {
    jpeg_destroy_compress(&jpeg);
    std::free(data);
  }
};

}  // namespace

static void AppendBytes(png_structp png, png_bytep data, size_t size) {
  auto* file = static_cast<std::vector<uint8_t>*>(png_get_io_ptr(png));
  file->insert(file->end(), data, data + size);
}

std::vector<uint8_t> Texture::EncodePng(const PngOptions& options) const {
  RequirePixels(*this);
  std::vector<uint8_t> file;
  const PngWriter writer;
  const png_structp png = writer.png;
  png_set_write_fn(png, &file, &AppendBytes, /*flush=*/nullptr);
  png_set_compression_level(png, options.compression);
  const int colorType = options.withAlpha ? PNG_COLOR_TYPE_RGBA : PNG_COLOR_TYPE_RGB;
  png_set_IHDR(png, writer.info, png_uint_32(width), png_uint_32(height), /*bit_depth=*/8, colorType, PNG_INTERLACE_NONE,
      PNG_COMPRESSION_TYPE_DEFAULT, PNG_FILTER_TYPE_DEFAULT);
  png_write_info(png, writer.info);
  if (!options.withAlpha) png_set_filler(png, 0, PNG_FILLER_AFTER);  // skips the alpha byte of each pixel
  // Rows are stored from bottom to top, while files begin with the top one.
  for (int y = height; y-- > 0;) png_write_row(png, reinterpret_cast<png_const_bytep>(&pixels[size_t(y) * size_t(width)]));
  png_write_end(png, writer.info);
  return file;
}

std::vector<uint8_t> Texture::EncodeJpeg(int quality) const {
  RequirePixels(*this);
  JpegWriter writer;
  jpeg_compress_struct& jpeg = writer.jpeg;
  jpeg.image_width = unsigned(width);
  jpeg.image_height = unsigned(height);
  jpeg.input_components = 4;
  jpeg.in_color_space = JCS_EXT_RGBX;
  jpeg_set_defaults(&jpeg);
  jpeg_set_quality(&jpeg, quality, TRUE);
  jpeg_start_compress(&jpeg, TRUE);
  // Rows are stored from bottom to top, while files begin with the top one.
  for (int y = height; y-- > 0;) {
    auto* line = reinterpret_cast<JSAMPLE*>(const_cast<uint32_t*>(&pixels[size_t(y) * size_t(width)]));
    jpeg_write_scanlines(&jpeg, &line, 1);
  }
  jpeg_finish_compress(&jpeg);
  return {writer.data, writer.data + writer.size};
}

}  // namespace engine
