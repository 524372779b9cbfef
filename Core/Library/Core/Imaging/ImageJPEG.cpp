/*
 * Decodes JPEG files to four bytes a pixel and encodes such images, through libjpeg. Decode and
 * Encode own whatever needs a destructor, as well as the codec struct, and pass them by reference
 * to Read and Write, which call setjmp and then libjpeg. An error anywhere in the library or its
 * callbacks lands there and becomes false, after which the owner destroys the codec. Source feeds
 * the decoder from memory, and Destination collects the encoder's bytes in a small buffer before
 * they go to the output.
 */
#include "Core/Imaging/ImageJPEG.h"

#include <algorithm>
#include <csetjmp>
#include <cstddef>
#include <cstdio>  // jpeglib.h needs it
#include <vector>

#include <jpeglib.h>
// Needs the above.
#include <jerror.h>

#include "Core/IO/MemoryStreamWriter.h"
#include "Core/Imaging/ExifBuilder.h"
#include "Core/Imaging/IccProfile.h"

// After an error libjpeg jumps back to where setjmp was called, past all destructors in between. So
// the functions that call libjpeg hold nothing that needs one, and its callbacks do not throw.

namespace Core::Imaging::ImageJPEG {

using Types::Ref;
using Types::Uuid;
using Types::Collections::ValBuffer;

namespace {

// The error_exit of libjpeg would end the process; this one jumps to the setjmp of Read or Write,
// which must have run before. The cast works because err points to the base of this struct.
// Warnings are dropped, and decoding goes on after them.
struct ErrorManager : jpeg_error_mgr {
    ErrorManager() {
        jpeg_std_error(this);
        error_exit = [](j_common_ptr codec) {
            std::longjmp(static_cast<ErrorManager*>(codec->err)->exit, 1);
        };
        emit_message = [](j_common_ptr, int) {};
    }
    std::jmp_buf exit;
};

// The whole file at once. To want more is an error, where that of the library would make up an end.
struct Source : jpeg_source_mgr {
    explicit Source(std::span<const uint8_t> bytes) : jpeg_source_mgr{} {
        next_input_byte = bytes.data();
        bytes_in_buffer = bytes.size();
        init_source = term_source = [](j_decompress_ptr) {};
        // Called when the buffer is used up, which already holds the whole file. ERREXIT does not
        // return, so the FALSE is there for the compiler.
        fill_input_buffer = [](j_decompress_ptr decoder) -> boolean {
            ERREXIT(decoder, JERR_INPUT_EMPTY);
            return FALSE;
        };
        skip_input_data = [](j_decompress_ptr decoder, long count) {
            if (count <= 0)
                return;
            // The count is positive here, so the cast keeps its value. Without this test the
            // subtraction below would wrap around.
            if (static_cast<size_t>(count) > decoder->src->bytes_in_buffer)
                ERREXIT(decoder, JERR_INPUT_EMPTY);
            decoder->src->next_input_byte += count;
            decoder->src->bytes_in_buffer -= count;
        };
        resync_to_restart = jpeg_resync_to_restart;
    }
};

// Each scan of a progressive file costs as much time as the picture is large, however few bytes it
// has. Real files have about ten.
struct ScanLimit : jpeg_progress_mgr {
    // libjpeg calls the monitor again and again while it works, so the 101st scan ends the
    // decoding as an error.
    ScanLimit() : jpeg_progress_mgr{} {
        progress_monitor = [](j_common_ptr codec) {
            if (reinterpret_cast<j_decompress_ptr>(codec)->input_scan_number > 100)
                ERREXIT(codec, JERR_BAD_PROGRESSION);
        };
    }
};

// The image is a reference to that of Decode, so it survives a jump, and may be set although the
// result is false.
bool Read(jpeg_decompress_struct& decoder, ErrorManager& errors, Source& source, ScanLimit& limit,
          const Uuid& identifier, Ref<Image>& image) {
    if (setjmp(errors.exit))
        return false;
    jpeg_create_decompress(&decoder);
    // Must follow jpeg_create_decompress, which clears the struct except for err.
    decoder.src = &source;
    decoder.progress = &limit;
    jpeg_read_header(&decoder, TRUE);
    image = Image::Create(identifier, decoder.image_width, decoder.image_height);
    if (!image)
        return false;
    // libjpeg does not turn CMYK into BGRA. Either choice has four bytes a pixel, so the rows
    // below fit the image in both cases.
    decoder.out_color_space = decoder.num_components == 4 ? JCS_CMYK : JCS_EXT_BGRA;
    jpeg_start_decompress(&decoder);
    while (decoder.output_scanline < decoder.output_height) {
        JSAMPROW row = image->GetPixels() + size_t{decoder.output_scanline} * image->width * 4;
        jpeg_read_scanlines(&decoder, &row, 1);
    }
    jpeg_finish_decompress(&decoder);
    return true;
}

// Files for print have cyan, magenta, yellow and black, which libjpeg leaves to us.
void ConvertInks(Image& image, bool isInverted) {
    const uint8_t* const end = image.GetPixels() + size_t{image.width} * image.height * 4;
    for (uint8_t* pixel = image.GetPixels(); pixel != end; pixel += 4) {
        // The light that an ink lets through, from 0 to 255. Inverted files store just that,
        // others the amount of ink.
        const auto getLight = [&](int ink) { return isInverted ? pixel[ink] : 255 - pixel[ink]; };
        const int black = getLight(3);
        // Adding 127 rounds to the nearest: light of 200 under black of 128 gives (25600 + 127) /
        // 255 = 100.
        const auto mix = [&](int ink) { return uint8_t((getLight(ink) * black + 127) / 255); };
        // Yellow gives blue, magenta green and cyan red. All are mixed before the copy, since blue
        // would otherwise overwrite the cyan that red still needs.
        const uint8_t color[] = {mix(2), mix(1), mix(0), 255};
        std::copy_n(color, 4, pixel);
    }
}

struct Destination : jpeg_destination_mgr {
    explicit Destination(ValBuffer<uint8_t>& output) : jpeg_destination_mgr{}, writer(output) {
        init_destination = [](j_compress_ptr encoder) { Get(encoder).Restart(); };
        // By the rules of libjpeg the whole buffer is full at this call, whatever free_in_buffer
        // says.
        empty_output_buffer = [](j_compress_ptr encoder) -> boolean {
            Get(encoder).Append(encoder, stagingSize);
            Get(encoder).Restart();
            return TRUE;
        };
        term_destination = [](j_compress_ptr encoder) {
            // Hands over the rest: with 1500 bytes still free, 2048 - 1500 = 548 are written.
            Get(encoder).Append(encoder, stagingSize - encoder->dest->free_in_buffer);
        };
    }

private:
    static constexpr size_t stagingSize = 2048;

    static Destination& Get(j_compress_ptr encoder) {
        return *static_cast<Destination*>(encoder->dest);
    }
    void Restart() {
        next_output_byte = staging;
        free_in_buffer = stagingSize;
    }
    void Append(j_compress_ptr encoder, size_t count) {
        // A failed write leaves by the jump to Write, as an exception must not pass through
        // libjpeg.
        if (!writer.Write(staging, static_cast<uint32_t>(count)))
            ERREXIT(encoder, JERR_FILE_WRITE);
    }

    IO::MemoryStreamWriter writer;
    uint8_t staging[stagingSize];
};

// Takes spans, not vectors, because a jump out of libjpeg would skip the destructors of vectors
// held here.
bool Write(jpeg_compress_struct& encoder, ErrorManager& errors, Destination& destination,
           const Image& image, std::span<const uint8_t> exif, std::span<const uint8_t> profile) {
    if (setjmp(errors.exit))
        return false;
    jpeg_create_compress(&encoder);
    encoder.dest = &destination;
    encoder.image_width = image.width;
    encoder.image_height = image.height;
    encoder.input_components = 4;
    // The X stands for a fourth byte that is skipped, which is how alpha is left out.
    encoder.in_color_space = JCS_EXT_BGRX;
    jpeg_set_defaults(&encoder);
    jpeg_set_quality(&encoder, 80, TRUE);
    jpeg_start_compress(&encoder, TRUE);
    // Markers are allowed only between jpeg_start_compress and the first row.
    jpeg_write_marker(&encoder, JPEG_APP0 + 1, exif.data(), static_cast<unsigned>(exif.size()));
    jpeg_write_marker(&encoder, JPEG_APP0 + 2, profile.data(),
                      static_cast<unsigned>(profile.size()));
    while (encoder.next_scanline < encoder.image_height) {
        // libjpeg only reads it.
        JSAMPROW row = const_cast<uint8_t*>(image.GetPixels()) +
                       size_t{encoder.next_scanline} * image.width * 4;
        jpeg_write_scanlines(&encoder, &row, 1);
    }
    jpeg_finish_compress(&encoder);
    return true;
}

// Tells in the way of cameras that the colours are sRGB.
std::vector<uint8_t> BuildExifSegment() {
    constexpr uint16_t colorSpace = 0xA001, typeShort = 3, srgb = 1;
    ExifBuilder builder;
    // A short fills half of the four-byte value, and the 0 the other half.
    builder.AddEntry(ExifBuilder::exif, {colorSpace, typeShort, 1, {srgb, 0}});
    return builder.Build();
}

std::vector<uint8_t> BuildIccProfileSegment() {
    // The name with its final 0, then "part 1 of 1". The profile must therefore fit a single
    // marker: 65533 bytes less these 14.
    std::vector<uint8_t> segment{'I', 'C', 'C', '_', 'P', 'R', 'O', 'F', 'I', 'L', 'E', 0, 1, 1};
    const std::span profile = IccProfile::GetSrgb();
    segment.insert(segment.end(), profile.begin(), profile.end());
    return segment;
}

}  // namespace

Ref<Image> Decode(const Uuid& identifier, std::span<const uint8_t> bytes) {
    ErrorManager errors;
    Source source(bytes);
    ScanLimit limit;
    // Zeroed, so that jpeg_destroy_decompress finds nothing to free if creation itself fails.
    jpeg_decompress_struct decoder{};
    decoder.err = &errors;
    Ref<Image> image;
    // A failure may leave a half-filled image, which is dropped. Inks are converted outside of
    // Read, but before the decoder that describes them is destroyed.
    if (!Read(decoder, errors, source, limit, identifier, image))
        image = nullptr;
    else if (decoder.out_color_space == JCS_CMYK)
        ConvertInks(*image, decoder.saw_Adobe_marker);
    jpeg_destroy_decompress(&decoder);
    return image;
}

bool Encode(const Image& image, ValBuffer<uint8_t>& output) {
    if (!image.GetBgraPixels())
        return false;
    ErrorManager errors;
    Destination destination(output);
    jpeg_compress_struct encoder{};
    encoder.err = &errors;
    // Both segments are temporaries that live until the end of this statement, so the spans stay
    // valid throughout Write and the vectors are freed even after a jump.
    const bool written =
        Write(encoder, errors, destination, image, BuildExifSegment(), BuildIccProfileSegment());
    jpeg_destroy_compress(&encoder);
    return written;
}

}  // namespace Core::Imaging::ImageJPEG
