/*
 * Puts OSC messages on top of a stream connection, so that tests can select channels as a console
 * does and compare what the program sends with plain text. Bytes that arrive are collected in a
 * buffer until they make up a message, and what belongs to the next one stays there for the next
 * call.
 */
#pragma once

#include <string>

#include "Communication/Base/OscMessage.h"
#include "StreamConsole.h"

// A console that speaks OSC.
class EosConsole : public StreamConsole {
public:
    using OscMessage = Communication::Base::OscMessage;
    using String = Core::Types::String;

    void Accept() {
        StreamConsole::Accept();
        // The last connection may have ended in the middle of a message, whose rest would spoil
        // the first one of the new connection.
        received.length = 0;
    }
    // Separate from Select so that a test can also send the bytes in pieces.
    static std::string MakeSelection(const String& channels) {
        const OscMessage message{.Address = U"/eos/out/active/chan",
                                 .Arguments = {{.Tag = 's', .Text = channels}}};
        Core::IO::Buffer output;
        message.WriteToStream(OscMessage::Framing::BigEndian, output);
        return {reinterpret_cast<const char*>(output.data), output.length};
    }
    void Select(const String& channels) const { Send(MakeSelection(channels)); }
    // The next message as one text.
    std::string Receive() {
        // Messages already in the buffer come first; the stream is read only when there is no
        // complete one.
        for (;;) {
            auto framing = OscMessage::Framing::BigEndian;
            const auto message =
                OscMessage::ReadFromStream(framing, received, [](const String&) { return true; });
            if (message) {
                std::string text = message->Address.ToUtf8().get();
                for (const OscMessage::Argument& each : message->Arguments)
                    text += " " + (each.Tag == 's' ? std::string(each.Text.ToUtf8().get())
                                                   : std::to_string(each.Integer));
                return text;
            }
            const std::string bytes = StreamConsole::Receive();
            // No real message can be mistaken for this text, as an OSC address begins with a
            // slash.
            if (bytes.empty())
                return "nothing";
            received.Append(bytes.data(), uint32_t(bytes.size()));
        }
    }

private:
    Core::IO::Buffer received;
};
