/*
 * Takes a glTF file apart, be it plain JSON or the binary container, and hands out its accessors
 * as numbers. The constructor parses the JSON first and then fills m_buffers, and the lookups rely
 * on both. A request goes from accessor to buffer view to buffer, with index and range checked
 * before the bytes are touched. Broken input ends in Fail, while sound data that the engine can't
 * use throws CantShow, so that a caller can tell the two apart.
 */
#include "engine/render/GltfData.h"

#include <charconv>
#include <cstring>

#include "engine/io/Digest.h"

namespace engine::gltf {

namespace {

constexpr uint32_t binaryMark = 0x46546C67, jsonMark = 0x4E4F534A, dataMark = 0x004E4942;

// Copies the bytes because the offset need not be aligned for a word. The caller must have checked
// that four bytes are left.
uint32_t WordAt(std::span<const uint8_t> bytes, size_t at) {
    uint32_t word;
    std::memcpy(&word, bytes.data() + at, sizeof word);
    return word;
}

// Unlike Whole, this keeps the full range of size_t, as offsets and lengths may exceed an int. An
// explicit null counts as absent.
size_t Size(const Json& object, const char* name, size_t otherwise = 0) {
    const Json& found = Member(object, name);
    if (found.is_null()) return otherwise;
    if (!found.is_number_unsigned()) Fail(std::string(name) + " is no size");
    return found.get<size_t>();
}

struct Form {
    size_t bytes;
    double whole;  // what stands for 1 when numbers are fractions
    double (*read)(const uint8_t*);
};

template <class T>
double ReadAs(const uint8_t* from) {
    T number;
    std::memcpy(&number, from, sizeof number);
    return static_cast<double>(number);
}

// Whole gives -1 for an absent componentType, which ends in the default case like an unknown
// number.
Form FormOf(int kind) {
    switch (kind) {
        case 5120:
            return {1, 127, ReadAs<int8_t>};
        case 5121:
            return {1, 255, ReadAs<uint8_t>};
        case 5122:
            return {2, 32767, ReadAs<int16_t>};
        case 5123:
            return {2, 65535, ReadAs<uint16_t>};
        case 5125:
            return {4, 4294967295.0, ReadAs<uint32_t>};
        case 5126:
            return {4, 1, ReadAs<float>};
        default:
            Fail("an accessor has an unknown kind of numbers");
    }
}

size_t CountIn(const std::string& shape) {
    for (auto [name, count] : {std::pair{"SCALAR", 1}, {"VEC2", 2}, {"VEC3", 3}, {"VEC4", 4}, {"MAT4", 16}})
        if (shape == name) return static_cast<size_t>(count);
    Fail("an accessor has an unknown shape");
}

}  // namespace

void Fail(const std::string& what) { throw std::runtime_error(what); }

// What isn't an object gives the same shared null as a missing member, so calls can be nested
// without a test between them. Otherwise the result refers into the object and must not outlive
// it.
const Json& Member(const Json& object, const char* name) {
    static const Json none;
    if (!object.is_object()) return none;
    auto found = object.find(name);
    return found == object.end() ? none : *found;
}

int Whole(const Json& object, const char* name, int otherwise) {
    const Json& found = Member(object, name);
    if (found.is_null()) return otherwise;
    // The type test refuses negative numbers and also 3.0, which JSON keeps as a fraction. The
    // bound then keeps the conversion to int from overflowing: 2147483647 passes, 2147483648
    // fails.
    if (!found.is_number_unsigned() || found.get<uint64_t>() > 0x7FFFFFFF)
        Fail(std::string(name) + " is no whole number from 0 on");
    return found.get<int>();
}

// A member of the wrong type counts as absent here and in Text, whereas Whole and Size fail on it.
float Number(const Json& object, const char* name, float otherwise) {
    const Json& found = Member(object, name);
    return found.is_number() ? found.get<float>() : otherwise;
}

std::string Text(const Json& object, const char* name) {
    const Json& found = Member(object, name);
    return found.is_string() ? found.get<std::string>() : "";
}

std::optional<std::vector<uint8_t>> DataOf(const std::string& address) {
    if (!address.starts_with("data:")) return std::nullopt;
    size_t comma = address.find(";base64,");
    // The 8 is the length of ";base64,": in "data:;base64,QUI=" the mark is at 5 and the content
    // starts at 13. Without the mark a "?" is passed on, which is no Base64 digit.
    auto data = DecodeBase64(comma == std::string::npos ? "?" : std::string_view(address).substr(comma + 8));
    if (!data) Fail("data within the file is damaged");
    return data;
}

std::string FileNameOf(const std::string& address) {
    std::string name;
    for (size_t i = 0; i < address.size(); ++i) {
        int code = 0;
        const char *start = address.data() + i + 1, *end = start + 2;
        // Both characters must be hex digits, or from_chars stops before the end. So "%20" becomes
        // one character and i skips two more, while "%2x" and a "%" in the last two places stay as
        // they are.
        bool coded = address[i] == '%' && i + 2 < address.size() && std::from_chars(start, end, code, 16).ptr == end;
        name += coded ? static_cast<char>(code) : address[i];
        if (coded) i += 2;
    }
    return name;
}

Document::Document(std::span<const uint8_t> bytes, const std::string& folder, const FileReader& files) {
    std::span<const uint8_t> text = bytes, binary;
    if (bytes.size() >= 12 && WordAt(bytes, 0) == binaryMark) {
        text = {};
        // After a header of 12 bytes come chunks, each led by 8 bytes of size and mark. The check
        // of size below keeps at from passing the end, so the unsigned subtraction can't wrap
        // around.
        for (size_t at = 12; bytes.size() - at >= 8;) {
            size_t size = WordAt(bytes, at);
            uint32_t mark = WordAt(bytes, at + 4);
            at += 8;
            if (size > bytes.size() - at) Fail("it is cut off");
            // The first chunk of each kind that isn't empty counts; others are stepped over by
            // their size. Without a JSON chunk the text stays empty and the parser throws.
            if (mark == jsonMark && text.empty()) text = bytes.subspan(at, size);
            if (mark == dataMark && binary.empty()) binary = bytes.subspan(at, size);
            at += size;
        }
    }
    m_json = Json::parse(text.begin(), text.end());
    if (!Text(Member(m_json, "asset"), "version").starts_with("2")) Fail("it is no glTF file of version 2");
    ReadBuffers(binary, folder, files);
}

void Document::ReadBuffers(std::span<const uint8_t> binary, const std::string& folder, const FileReader& files) {
    // Each buffer adds exactly one entry or fails, so an index into the JSON list is also an index
    // into m_buffers.
    for (const Json& buffer : List("buffers")) {
        std::string address = Text(buffer, "uri");
        if (address.empty()) {
            // A buffer without an address means the binary chunk. It is copied, so View doesn't
            // depend on the caller's bytes staying alive.
            m_buffers.emplace_back(binary.begin(), binary.end());
        } else if (auto data = DataOf(address)) {
            m_buffers.push_back(std::move(*data));
        } else {
            auto file = files(folder + FileNameOf(address));
            if (!file) Fail("there is no file " + FileNameOf(address));
            m_buffers.push_back(std::move(*file));
        }
    }
}

const Json& Document::List(const char* name) const {
    static const Json none = Json::array();
    const Json& found = Member(m_json, name);
    if (found.is_null()) return none;
    if (!found.is_array()) Fail(std::string(name) + " is no list");
    return found;
}

const Json& Document::Item(const char* list, int index) const {
    const Json& items = List(list);
    if (index < 0 || static_cast<size_t>(index) >= items.size())
        Fail("there is no number " + std::to_string(index) + " in " + list);
    return items[static_cast<size_t>(index)];
}

std::span<const uint8_t> Document::View(int index) const {
    const Json& view = Item("bufferViews", index);
    if (!Member(Member(view, "extensions"), "EXT_meshopt_compression").is_null()) throw CantShow("it is compressed");
    int buffer = Whole(view, "buffer");
    if (buffer < 0 || static_cast<size_t>(buffer) >= m_buffers.size()) Fail("there is no buffer of that number");
    std::span<const uint8_t> bytes = m_buffers[static_cast<size_t>(buffer)];
    size_t start = Size(view, "byteOffset"), length = Size(view, "byteLength");
    // The start is compared first so that the subtraction can't wrap around; start + length could
    // overflow with made-up sizes.
    if (start > bytes.size() || length > bytes.size() - start) Fail("a buffer view reaches beyond its buffer");
    return bytes.subspan(start, length);
}

Document::Numbers Document::Read(int index) const {
    const Json& accessor = Item("accessors", index);
    if (!Member(accessor, "sparse").is_null()) throw CantShow("its numbers are stored as differences");
    int view = Whole(accessor, "bufferView");
    if (view < 0) throw CantShow("its numbers aren't in the file");
    std::span<const uint8_t> bytes = View(view);
    Form form = FormOf(Whole(accessor, "componentType"));
    Numbers numbers{CountIn(Text(accessor, "type")), {}};
    size_t count = Size(accessor, "count"), start = Size(accessor, "byteOffset"), element = numbers.each * form.bytes;
    size_t stride = Size(Item("bufferViews", view), "byteStride");
    // No stride means that the elements are packed without gaps. This also keeps the division
    // below from dividing by zero, since an element has at least one byte.
    if (stride == 0) stride = element;
    if (stride < element) Fail("an accessor has overlapping elements");
    // The last element needs only its own bytes, not a full stride. With 3 elements of 12 bytes
    // and stride 16, 44 bytes are enough: (44 - 12) / 16 = 2. With 43 it gives 1, less than count
    // - 1, and fails. Dividing avoids the overflow that count * stride could have.
    if (count && (start > bytes.size() || bytes.size() - start < element ||
                  (bytes.size() - start - element) / stride < count - 1))
        Fail("an accessor reaches beyond its buffer");
    // An unsigned byte of 51 becomes 51 / 255 = 0.2 when normalized, and stays 51 otherwise.
    double whole = Member(accessor, "normalized") == true ? form.whole : 1;
    numbers.list.reserve(count * numbers.each);
    for (size_t i = 0; i < count; ++i)
        for (size_t k = 0; k < numbers.each; ++k)
            numbers.list.push_back(form.read(&bytes[start + i * stride + k * form.bytes]) / whole);
    return numbers;
}

std::vector<Vec4> Document::Vectors(int accessor, float rest) const {
    auto [each, list] = Read(accessor);
    if (each > 4) Fail("an accessor has too many numbers");
    std::vector<Vec4> vectors(list.size() / each, Vec4(rest));
    // With three numbers each, number 5 goes to vector 1, component 2, and the fourth component
    // keeps rest.
    for (size_t i = 0; i < list.size(); ++i)
        vectors[i / each][static_cast<int>(i % each)] = static_cast<float>(list[i]);
    return vectors;
}

std::vector<Mat4> Document::Matrices(int accessor) const {
    auto [each, list] = Read(accessor);
    if (each != 16) Fail("an accessor has no matrices");
    std::vector<Mat4> matrices(list.size() / 16);
    // Numbers come column by column, as glm indexes them: number 22 goes to matrix 1, column 1,
    // row 2.
    for (size_t i = 0; i < list.size(); ++i)
        matrices[i / 16][static_cast<int>(i % 16 / 4)][static_cast<int>(i % 4)] = static_cast<float>(list[i]);
    return matrices;
}

std::vector<uint32_t> Document::Indices(int accessor) const {
    auto [each, list] = Read(accessor);
    std::vector<uint32_t> indices;
    indices.reserve(list.size());
    for (double index : list) {
        // Written as a negation so that NaN from an accessor of floats fails too. A double holds
        // each 32-bit index exactly.
        if (!(index >= 0 && index <= 4294967295.0)) Fail("an index is no whole number");
        indices.push_back(static_cast<uint32_t>(index));
    }
    return indices;
}

}  // namespace engine::gltf
