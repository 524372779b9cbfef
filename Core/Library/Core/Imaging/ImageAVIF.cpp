/*
 * Encodes 16-bit RGBA pixels as a 10-bit AVIF still through libavif. The pixels are wrapped rather
 * than copied, converted to YUV and released, and only then does the encoder run, whose bytes
 * reach the output in the last step. Results of libavif go through two checks that log a failure
 * with the name of the function, and the first failure ends the work with false. What libavif
 * allocates belongs to objects that free it on each way out.
 */
#include "Core/Imaging/ImageAVIF.h"

#include <avif/avif.h>

#include "Core/Concurrency/WorkerThread.h"
#include "Core/Log.h"
#include "Core/Types/StringFormatter.h"

namespace Core::Imaging::ImageAVIF {

using Types::String;

namespace {

bool IsAvifOk(avifResult result, const char* function) {
    if (result == AVIF_RESULT_OK)
        return true;
    Log::Write(Log::dump, U"Core::Imaging::ImageAVIF::IsAvifOk",
               String::Formatter(U"AVIF: Got {0} ({1}) from {2}")
                   .AppendInt(result)
                   .AddAsciiArgument(avifResultToString(result))
                   .AddAsciiArgument(function)
                   .ToString());
    return false;
}

bool IsAvifPtr(const void* pointer, const char* function) {
    if (pointer)
        return true;
    Log::Write(
        Log::dump, U"Core::Imaging::ImageAVIF::IsAvifPtr",
        String::Formatter(U"AVIF: Got nothing from {0}").AddAsciiArgument(function).ToString());
    return false;
}

// The C function is part of the type, so the unique_ptr carries no function pointer that could be
// null.
template <auto destroy>
struct Destroy {
    void operator()(auto* object) const { destroy(object); }
};

}  // namespace

bool EncodeImage(uint32_t width, uint32_t height, std::unique_ptr<uint16_t[]> pixels,
                 Types::Collections::ValBuffer<uint8_t>& output) {
    output = {};

    const std::unique_ptr<avifImage, Destroy<avifImageDestroy>> image(
        avifImageCreate(int(width), int(height), 10, AVIF_PIXEL_FORMAT_YUV420));
    if (!IsAvifPtr(image.get(), "avifImageCreate"))
        return false;
    // Range and matrix steer avifImageRGBToYUV, so they must be set before it runs.
    image->yuvRange = AVIF_RANGE_FULL;
    image->colorPrimaries = AVIF_COLOR_PRIMARIES_BT2020;
    image->transferCharacteristics = AVIF_TRANSFER_CHARACTERISTICS_SMPTE2084;
    image->matrixCoefficients = AVIF_MATRIX_COEFFICIENTS_BT2020_NCL;

    avifRGBImage rgb;
    avifRGBImageSetDefaults(&rgb, image.get());
    rgb.depth = 16;
    rgb.format = AVIF_RGB_FORMAT_RGBA;
    rgb.avoidLibYUV = AVIF_TRUE;
    rgb.ignoreAlpha = AVIF_TRUE;
    rgb.pixels = reinterpret_cast<uint8_t*>(pixels.get());
    rgb.rowBytes = width * 4 * sizeof(uint16_t);
    if (!IsAvifOk(avifImageRGBToYUV(image.get(), &rgb), "avifImageRGBToYUV"))
        return false;
    pixels = nullptr;  // the encoder needs every byte

    const std::unique_ptr<avifEncoder, Destroy<avifEncoderDestroy>> encoder(avifEncoderCreate());
    if (!IsAvifPtr(encoder.get(), "avifEncoderCreate"))
        return false;
    encoder->codecChoice = AVIF_CODEC_CHOICE_SVT;
    encoder->maxThreads = int(Concurrency::WorkerThread::GetPoolThreadCount());
    encoder->speed = 3;
    encoder->autoTiling = AVIF_TRUE;
    if (!IsAvifOk(avifEncoderAddImage(encoder.get(), image.get(), 1, AVIF_ADD_IMAGE_FLAG_SINGLE),
                  "avifEncoderAddImage"))
        return false;

    // A plain avifRWData frees nothing. This one gives its bytes back on return, also when
    // avifEncoderFinish fails.
    struct Data : avifRWData {
        Data() : avifRWData(AVIF_DATA_EMPTY) {}
        ~Data() { avifRWDataFree(this); }
    } data;
    if (!IsAvifOk(avifEncoderFinish(encoder.get(), &data), "avifEncoderFinish"))
        return false;
    // Nothing was appended before this, so an earlier return leaves the output empty.
    output.AppendRange(data.data, static_cast<uint32_t>(data.size));
    return true;
}

}  // namespace Core::Imaging::ImageAVIF
