// The form in which batch lists and settings files keep values. A record names its fields once, in a template that runs with
// either class:
//
//     template <typename Self, typename Archive>
//     static void fields (Self& record, Archive& archive)
//     {
//         archive (record.volumeName, record.itemId);
//         archive.above (3, [&] { archive (record.itemProductType); });    // absent from lists up to version 3
//     }
//
// Integers and enumerations are 32 bits, big-endian; float and double are little-endian; text is UTF-8 up to a zero byte.
// Past the end of a stream everything reads as 0, false or empty.
#pragma once

#include <kit/ProductTypes.h>

class KvProductData;

// The stream of a batch list or settings file. It knows the version of the list, on which the form of all records depends.
class RecordInput : public juce::BufferedInputStream
{
public:
    RecordInput (juce::InputStream& file, int version);
    juce::int64 getTotalLength() override        { return length; }    // asked often, and the system is slow to tell

    static int versionOf (juce::InputStream&);   // that of the newest list, if it is any other stream

    int listVersion;
    std::optional<bool> normalise;               // old settings of a song have what belongs to the output settings behind them
    bool isInRecord = false;                     // see readStoredRecord

private:
    const juce::int64 length;
};

// The record at the head of a stored item, which may be a stranger's: its names lead below folders that the program chooses, and nowhere
// else. Only the settings behind it may name pictures of the user's.
bool readStoredRecord (KvProductData&, juce::InputStream&, ProductTypes);

// What becomes a document of the user's. Effects and looks of others can let a text grow beyond what is read again: he has to know while he
// still sees his work.
class RecordOutput : public juce::MemoryOutputStream
{
public:
    bool canBeReadAgain = true;
};

class RecordWriter
{
public:
    explicit RecordWriter (juce::OutputStream& stream) : out (stream) {}

    template <typename... Values>
    void operator() (const Values&... values)    { (write (values), ...); }

    template <typename Fields>
    void above (int, Fields&& fields)            { fields(); }

    template <typename Fields>
    void upTo (int, Fields&&) {}                 // only older lists have these

    template <typename Number>
    void littleEndian (Number value)             { out.writeInt ((int) value); }

    void truncated (double value)                { write ((int) value); }    // kept as a whole number

    // A text that the reader hands to the record's own setter, and a value that it passes over.
    template <typename Record, typename Setter>
    void through (const Record&, Setter, const juce::String& text)    { write (text); }

    template <typename Value>
    void dropped (const Value& value)                                 { write (value); }

    void document (const juce::String& xml);     // which xml::parseOwn() reads. See RecordOutput

    juce::OutputStream& out;

private:
    void write (bool value)                      { out.writeBool (value); }
    void write (const juce::String& text)        { out.writeString (text); }
    void write (float value)                     { out.writeFloat (value); }
    void write (double value)                    { out.writeDouble (value); }
    void write (juce::Colour colour)             { out.writeIntBigEndian ((int) colour.getARGB()); }
    void write (int16_t value)                   { out.writeShortBigEndian (value); }

    template <typename Number>
    void write (Number value)                    { out.writeIntBigEndian ((int) value); }
};

class RecordReader
{
public:
    explicit RecordReader (juce::InputStream& stream) : RecordReader (stream, RecordInput::versionOf (stream)) {}
    RecordReader (juce::InputStream& stream, int version) : in (stream), listVersion (version) {}

    template <typename... Values>
    void operator() (Values&... values)          { (read (values), ...); }

    // One value whose type the caller names: archive.next<int>().
    template <typename Value>
    Value next()                                 { Value value {}; read (value); return value; }

    template <typename Fields>
    void above (int version, Fields&& fields)    { if (listVersion > version) fields(); }

    template <typename Fields>
    void upTo (int version, Fields&& fields)     { if (listVersion <= version) fields(); }

    template <typename Number>
    void littleEndian (Number& value)            { value = (Number) in.readInt(); }

    void truncated (double& value)               { value = next<int>(); }

    template <typename Record, typename Setter>
    void through (Record& record, Setter setter, const juce::String&)    { (record.*setter) (next<juce::String>()); }

    template <typename Value>
    void dropped (const Value&)                                          { next<Value>(); }

    // How many entries follow, none of them shorter than `smallest` bytes. A damaged count never asks for more than there is.
    int count (int smallest);

    juce::InputStream& in;
    const int listVersion;

private:
    static double usable (double);               // times, places and shares all end up as whole numbers somewhere

    void read (bool& value)                      { value = in.readBool(); }
    void read (juce::String&);
    void read (float& value)                     { value = (float) usable (in.readFloat()); }
    void read (double& value)                    { value = usable (in.readDouble()); }
    void read (juce::Colour& colour)             { colour = juce::Colour ((uint32_t) in.readIntBigEndian()); }
    void read (int16_t& value)                   { value = in.readShortBigEndian(); }

    template <typename Number>
    void read (Number& value)                    { value = (Number) in.readIntBigEndian(); }
};
