// Conversion of PNG and JPEG files to textures, and back. Files begin with the top row of a picture, textures with the bottom row.
#include <jpeglib.h>
#include <png.h>
#include <csetjmp>
#include "engine/core/Log.h"
#include "engine/render/Texture.h"

namespace engine {

// Throws if a picture is too large: a file from outside the game could need too much memory.
static void RequireModestSize(int64_t width, int64_t height) {
  constexpr int64_t maxPixels = 64 << 20;  // 256 MB of memory
  if (std::max(width, height) > Texture::maxSize || width * height > maxPixels) throw std::runtime_error("it is too large");
}

static void RequirePixels(const Texture& texture) {
  if (texture.Kind() != TextureKind::Flat || texture.pixels.empty())
    throw std::logic_error("the texture " + texture.name + " can't be saved, since it isn't 2D or has no pixels");
}

// ---- PNG

namespace {

struct PngReader {
  png_image image{};
  PngReader() { image.version = PNG_IMAGE_VERSION; }
  ~PngReader() { png_image_free(&image); }
};

struct PngWriter {
  png_structp png;
  png_infop info = nullptr;
  PngWriter() {
    const auto onError = [](png_structp, png_const_charp text) { throw std::runtime_error(text); };
    png = png_create_write_struct(PNG_LIBPNG_VER_STRING, /*error_ptr=*/nullptr, onError, /*warn_fn=*/nullptr);
    if (png) info = png_create_info_struct(png);
    if (!info) throw std::bad_alloc();
  }
  ~PngWriter() { png_destroy_write_struct(&png, &info); }
};

}  // namespace

static Owned<Texture> DecodePng(std::span<const uint8_t> file) {
  PngReader reader;
  png_image& image = reader.image;
  if (!png_image_begin_read_from_memory(&image, file.data(), file.size())) throw std::runtime_error(image.message);
  RequireModestSize(image.width, image.height);
  image.format = PNG_FORMAT_RGBA;
  Owned<Texture> texture = Texture::Create(int(image.width), int(image.height));
  const int stride = -int(image.width) * 4;  // bytes per row; negative to begin with the texture's last row
  if (!png_image_finish_read(&image, nullptr, texture->pixels.data(), stride, nullptr)) throw std::runtime_error(image.message);
  return texture;
}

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
  for (int y = height; y-- > 0;) png_write_row(png, reinterpret_cast<png_const_bytep>(&pixels[size_t(y) * size_t(width)]));
  png_write_end(png, writer.info);
  return file;
}

// ---- JPEG

namespace {

// After an error, the library calls error_exit, which must not return. It jumps back to ReadJpeg, since an exception would have to
// pass through the library's C code, which not every build allows. The jump calls no destructors, so this struct owns everything
// that needs one.
struct JpegReader {
  jpeg_decompress_struct jpeg{};
  jpeg_error_mgr callbacks;
  std::jmp_buf errorTarget;
  char error[JMSG_LENGTH_MAX] = "";
  Owned<Texture> texture;

  JpegReader() {
    jpeg.err = jpeg_std_error(&callbacks);
    jpeg.client_data = this;
    callbacks.output_message = [](j_common_ptr) {};  // otherwise the library would print warnings
    callbacks.error_exit = [](j_common_ptr common) {
      auto* reader = static_cast<JpegReader*>(common->client_data);
      common->err->format_message(common, reader->error);
      std::longjmp(reader->errorTarget, 1);
    };
  }
  ~JpegReader() { jpeg_destroy_decompress(&jpeg); }
};

// Encoding only fails if there is no memory. So error_exit may throw here.
struct JpegWriter {
  jpeg_compress_struct jpeg{};
  jpeg_error_mgr callbacks;
  unsigned char* data = nullptr;  // the encoded file, allocated by the library
  unsigned long size = 0;

  JpegWriter() {
    jpeg.err = jpeg_std_error(&callbacks);
    callbacks.error_exit = [](j_common_ptr) { throw std::runtime_error("the picture can't be encoded as JPEG"); };
    jpeg_create_compress(&jpeg);
    jpeg_mem_dest(&jpeg, &data, &size);
  }
  ~JpegWriter() {
    jpeg_destroy_compress(&jpeg);
    std::free(data);
  }
};

}  // namespace

// Decodes the file into the reader's texture. Returns false after an error.
static bool ReadJpeg(JpegReader& reader, std::span<const uint8_t> file) {
  if (setjmp(reader.errorTarget)) return false;
  jpeg_decompress_struct& jpeg = reader.jpeg;
  jpeg_create_decompress(&jpeg);
  jpeg_mem_src(&jpeg, file.data(), file.size());
  jpeg_read_header(&jpeg, TRUE);
  RequireModestSize(jpeg.image_width, jpeg.image_height);
  jpeg.out_color_space = JCS_EXT_RGBA;
  jpeg_start_decompress(&jpeg);
  reader.texture = Texture::Create(int(jpeg.output_width), int(jpeg.output_height));
  while (jpeg.output_scanline < jpeg.output_height) {
    const int y = int(jpeg.output_height - jpeg.output_scanline) - 1;
    auto* row = reinterpret_cast<JSAMPLE*>(&reader.texture->At(0, y));
    jpeg_read_scanlines(&jpeg, &row, 1);
  }
  jpeg_finish_decompress(&jpeg);
  return true;
}

static Owned<Texture> DecodeJpeg(std::span<const uint8_t> file) {
  JpegReader reader;
  if (!ReadJpeg(reader, file)) throw std::runtime_error(reader.error);
  return std::move(reader.texture);
}

std::vector<uint8_t> Texture::EncodeJpeg(int quality) const {
  RequirePixels(*this);
  JpegWriter writer;
  jpeg_compress_struct& jpeg = writer.jpeg;
  jpeg.image_width = unsigned(width);
  jpeg.image_height = unsigned(height);
  jpeg.input_components = 4;
  jpeg.in_color_space = JCS_EXT_RGBX;  // ignores alpha
  jpeg_set_defaults(&jpeg);
  jpeg_set_quality(&jpeg, quality, TRUE);
  jpeg_start_compress(&jpeg, TRUE);
  for (int y = height; y-- > 0;) {
    auto* row = reinterpret_cast<JSAMPLE*>(const_cast<uint32_t*>(&pixels[size_t(y) * size_t(width)]));
    jpeg_write_scanlines(&jpeg, &row, 1);
  }
  jpeg_finish_compress(&jpeg);
  return {writer.data, writer.data + writer.size};
}

// ---- both

static Owned<Texture> DecodeFile(std::span<const uint8_t> file) {
  const bool isPng = file.size() > 8 && file[0] == 0x89 && file[1] == 'P';
  if (isPng) return DecodePng(file);
  const bool isJpeg = file.size() > 3 && file[0] == 0xFF && file[1] == 0xD8;
  if (isJpeg) return DecodeJpeg(file);
  throw std::runtime_error("it is neither PNG nor JPEG");
}

Owned<Texture> Texture::Decode(std::span<const uint8_t> file, std::string name) {
  Owned<Texture> texture;
  try {
    texture = DecodeFile(file);
  } catch (const std::runtime_error& error) {
    LogWarning("the picture " + name + " can't be read: " + error.what());
    return nullptr;
  }
  texture->name = std::move(name);
  texture->wrap = TextureWrap::Clamp;  // otherwise its lower edge would be blended with the upper edge
  return texture;
}

}  // namespace engine
