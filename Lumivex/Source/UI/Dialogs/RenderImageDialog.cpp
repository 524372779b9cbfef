/*
 * Renders one still picture of a view into a file whose ending decides the format. Show loads the
 * last choices and runs the form; at OK, Produce freezes the show's time, renders on the main
 * thread, encodes as the long job and writes the file last. A Still carries the picture through
 * these steps, either as an ordinary image or as 16-bit pixels. If a step fails, the form stays
 * open and the choices are not stored.
 */
#include "UI/Dialogs/RenderImageDialog.h"

#include <optional>

#include "Application/Settings/Translator.h"
#include "Core/IO/File.h"
#include "Core/IO/MemoryStreamReader.h"
#include "Core/IO/MemoryStreamWriter.h"
#include "Core/IO/Path.h"
#include "Core/Imaging/ImageAVIF.h"
#include "Core/Imaging/ImageEXR.h"
#include "Core/Imaging/ImagePNG.h"
#include "Core/Log.h"
#include "Core/Types/StringFormatter.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Views/SimulatorView.h"
#include "Model/RealTime/RealTimeManager.h"
#include "UI/Dialogs/BusyDialog.h"
#include "UI/Dialogs/Form.h"
#include "UI/Support/Show/RenderProducer.h"

namespace UI::Dialogs::RenderImageDialog {

using Application::Translator;
using Core::Types::String;
using Core::Windows::WindowHandle;
using Model::Base::UISettings;
using Support::RenderProducer;
using OutputMode = RenderProducer::OutputMode;
using Resolution = RenderProducer::Resolution;

namespace {

enum class FileKind { Jpeg, Png, Exr, Avif };

// The saved choice is an index into this array, so another order would change what existing
// projects mean. NameResolutions follows the same order.
constexpr Resolution resolutions[] = {Resolution::P720, Resolution::P1080, Resolution::P1440,
                                      Resolution::P2160};

// Kept with the project: u32 0 | i32 resolution | i32 dynamic range
struct Choices {
    static constexpr String name = U"RenderImageDialog";

    // Leaves the defaults in place when the bytes are missing, too short or out of range.
    void Load(const UISettings& settings) {
        const auto* bytes = settings.Find(name);
        if (!bytes)
            return;
        Core::IO::MemoryStreamReader reader(bytes->GetData(), bytes->GetCount());
        const uint32_t version = reader.ReadUInt32();
        const uint32_t size = reader.ReadUInt32(), range = reader.ReadUInt32();
        // Read as unsigned, a stored -1 becomes 4294967295 and fails the same test as an index
        // that is too large.
        if (!reader.HasFailed() && version == 0 && size < std::size(resolutions) && range < 2)
            *this = {int32_t(size), int32_t(range)};
    }
    void Store(UISettings& settings) const {
        UISettings::Bytes bytes;
        Core::IO::MemoryStreamWriter writer(bytes);
        // The order must match the reads in Load; the defaults give 0, 1, 0.
        for (const int32_t value : {0, resolution, isHighRange})
            writer.WriteUInt32(uint32_t(value));
        settings.Set(name, bytes);
    }

    // The default 1 is P1080.
    int32_t resolution = 1;  // among those above
    int32_t isHighRange = 0;
};

// Ignores case, so Shot.JPEG counts as a JPEG. Without a known ending the result is empty, and
// Show refuses the path before it asks anything.
std::optional<FileKind> GetFileKind(const String& path) {
    const String extension = Core::IO::Path::GetExtension(path).ToLower();
    if (extension == U"jpg" || extension == U"jpeg")
        return FileKind::Jpeg;
    if (extension == U"png")
        return FileKind::Png;
    if (extension == U"exr")
        return FileKind::Exr;
    if (extension == U"avif")
        return FileKind::Avif;
    return {};
}

// The range matters for PNG alone: it is Pq when high and Standard otherwise. EXR is Linear and
// AVIF is Pq whatever was chosen, JPEG Standard.
OutputMode GetOutputMode(FileKind kind, bool isHighRange) {
    if (kind == FileKind::Exr)
        return OutputMode::Linear;
    return kind == FileKind::Avif || (kind == FileKind::Png && isHighRange) ? OutputMode::Pq
                                                                            : OutputMode::Standard;
}

// A rendered picture, in one of two forms.
struct Still {
    // Fills either image or deepPixels, and the later steps tell by these which form they have.
    bool Render(RenderProducer& producer) {
        size = producer.size;
        if (producer.mode == OutputMode::Standard) {
            image = producer.CreateImage();
            return image && producer.RenderFrame(0, image->GetPixels());
        }
        // Four values a pixel: 3840 x 2160 needs 33,177,600 of them, about 66 MB. The cast makes
        // the product a size_t, and nothrow turns a lack of memory into a failed render instead of
        // an exception.
        deepPixels.reset(new (std::nothrow) uint16_t[size_t(size.width) * size.height * 4]);
        return deepPixels && producer.RenderFrame(0, deepPixels.get());
    }

    // What takes long, above all an AVIF.
    void Encode(FileKind kind) {
        using namespace Core::Imaging;
        // Ordinary images and EXR are encoded in Write, whose calls take the path directly.
        if (!isRendered || !deepPixels || kind == FileKind::Exr)
            return;
        // The AVIF encoder is given the pixels for good, so deepPixels is empty afterwards; Write
        // needs just the bytes then.
        isEncoded =
            kind == FileKind::Png
                ? ImagePNG::Encode16(size.width, size.height, deepPixels.get(), bytes)
                : ImageAVIF::EncodeImage(size.width, size.height, std::move(deepPixels), bytes);
    }

    bool Write(FileKind kind, const String& path) const {
        if (!isRendered)
            return false;
        if (image)
            return image->SaveToFile(path);
        if (kind == FileKind::Exr)
            return Core::Imaging::ImageEXR::Encode(path, deepPixels.get(), size.width, size.height);
        Core::IO::File file(path);
        // The encoding is tested first, so a failed one does not open the file. Closing counts
        // too, as a write may fail as late as that.
        return isEncoded && file.OpenForWriting() &&
               file.Write(bytes.GetData(), bytes.GetCount()) && file.Close();
    }

    Core::Windows::Size size;
    Core::Types::Ref<Core::Imaging::Image> image;
    std::unique_ptr<uint16_t[]> deepPixels;
    Core::Types::Collections::ValBuffer<uint8_t> bytes;
    bool isRendered = false, isEncoded = false;
};

String GetTitle() {
    return Translator::Translate(U"SimulatorView", U"RenderImageDialogTitle");
}

void Report(WindowHandle owner, const String& title, const String& text, const String& path) {
    owner.ShowMessageBox(String::FormatWithString(text, path).ToString(), title,
                         Core::Windows::MessageBox::Ok, Core::Windows::MessageBox::Error);
}

bool Produce(WindowHandle owner, const Source& source, const Choices& choices, FileKind kind,
             const String& path) {
    // The long job holds a share of its own, so the picture outlives this function if the job
    // does. The other two jobs refer to local variables.
    const auto still = std::make_shared<Still>();
    // Set by the last job; while isDone is false, no result may be judged.
    bool isDone = false, isWritten = false;
    const auto render = [&] {
        RenderProducer producer(source.viewport, source.resources, source.configuration,
                                source.view, resolutions[choices.resolution],
                                GetOutputMode(kind, choices.isHighRange));
        // Time runs again as soon as the pixels are there, before the slow encoding begins.
        still->isRendered = still->Render(producer);
        source.realTime.UnfreezeTime();
    };
    // The picture is of this moment. The show goes on while the file is written.
    source.realTime.FreezeTime();
    BusyDialog::Show(owner, GetTitle(), Translator::Translate(U"RenderImageDialog", U"Rendering"),
                     {.onMainThread = render,
                      .longJob = [still, kind] { still->Encode(kind); },
                      .lastJob =
                          [&] {
                              isWritten = still->Write(kind, path);
                              isDone = true;
                          }});
    source.realTime.UnfreezeTime();  // also when nothing was rendered
    if (!isDone)
        return false;  // as the program is to end
    // Tested before isWritten, which is false in this case too, so that the user hears of the
    // first failure.
    if (!still->isRendered) {
        Core::Log::Write(Core::Log::error, U"UI::Dialogs::RenderImageDialog",
                         U"Failed to render frame.");
        Report(owner, GetTitle(), Translator::Translate(U"RenderImageDialog", U"RenderError"),
               path);
    } else if (!isWritten) {
        ReportUnsaved(owner, GetTitle(), path);
    }
    return isWritten;
}

std::vector<String> NameResolutions() {
    std::vector<String> names;
    for (const Resolution resolution : resolutions) {
        const auto [width, height] = RenderProducer::GetSize(resolution);
        // The width fills {0} and the height {1}: 1280 by 720 reads "720p (1280 x 720)".
        names.push_back(
            String::FormatWithInt(U"{1}p ({0} x {1})", width).AppendInt(height).ToString());
    }
    return names;
}

}  // namespace

bool Show(WindowHandle owner, const Source& source, const String& path) {
    const std::optional<FileKind> kind = GetFileKind(path);
    if (!kind) {
        Report(owner, GetTitle(), Translator::Translate(U"RenderImageDialog", U"UnknownFormat"),
               path);
        return false;
    }
    UISettings& settings = source.view.GetProject()->WindowSettings;
    Choices choices;
    choices.Load(settings);

    Form form(GetTitle());
    form.AddChoice(Translator::Translate(U"RenderImageDialog", U"Resolution"), choices.resolution,
                   NameResolutions());
    // For other kinds the loaded range stays untouched and is stored again as it was.
    if (kind == FileKind::Png)
        form.AddChoice(Translator::Translate(U"RenderImageDialog", U"DynamicRange"),
                       choices.isHighRange,
                       {Translator::Translate(U"RenderImageDialog", U"StandardRange"),
                        Translator::Translate(U"RenderImageDialog", U"HighRange")});
    // Runs while the form still shows, which is therefore the owner of the busy dialog and
    // messages. A false result lets the user try again, perhaps at a lower resolution.
    form.onAccept = [&] { return Produce(form.GetWindow(), source, choices, *kind, path); };
    if (!form.Show(owner))
        return false;
    // Reached after the file was written, so the project remembers choices that worked.
    choices.Store(settings);
    return true;
}

void ReportUnsaved(WindowHandle owner, const String& title, const String& path) {
    Report(owner, title, Translator::Translate(U"RenderImageDialog", U"WriteError"), path);
}

}  // namespace UI::Dialogs::RenderImageDialog
