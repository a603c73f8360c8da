/*
 * Stores JSON values as trees of small nodes and reads them leniently. Parsing, `array` and
 * `object` fill a `Document`, which hands out memory from its blocks and is not changed once
 * `valueOf` has wrapped it. Each `Json` is a pointer to one node that shares the ownership of the
 * whole document, so that reading a part copies nothing, whereas building a new value copies its
 * parts. Table rows also point to a checker in their document, which remembers the columns already
 * looked up and is guarded by a mutex. Conversions go through `asNumber`, and output through the
 * recursive `write`.
 */
#include "engine/Json.h"

#include <simdjson.h>

#include <charconv>
#include <cstdlib>
#include <limits>
#include <mutex>
#include <numeric>
#include <ostream>
#include <set>

#include "engine/Log.h"
#include "engine/Utf8.h"

namespace {
// A `Row` is an object on its own line of a table. A `ParseError` keeps its message as a text but
// reads as null. `Unsigned` is for integers that do not fit into `long long`.
enum class Kind : std::uint8_t { Null, Bool, Integer, Unsigned, Real, Text, List, Object, Row, ParseError };
constexpr int maxDepth = 1100;                    // Limits values built by code. The parser has a limit of 1024.
constexpr std::size_t maxKeptCapacity = 1 << 20;  // A parser that has grown beyond this is freed after use.

// These limits leave headroom, so that adding to a parsed number cannot overflow.
constexpr long long maxInteger = 4'000'000'000'000'000'000;
constexpr int maxInt = 2'000'000'000;

template <class Number>
Number clampMagnitude(Number limit, Number number) {
    return std::clamp(number, -limit, limit);
}

// Returns the position that a numbered key stands for, beginning with 1, or 0 for any other key.
std::uint32_t positionFromKey(std::string_view key) {
    std::uint32_t position = 0;
    const char* const end = key.data() + key.size();
    const auto [stop, error] = std::from_chars(key.data(), end, position);
    // The whole key must be a number without leading zeros, so that each position has a single
    // spelling: "12" gives 12, but "012", "0" and "12x" give 0.
    return error == std::errc() && stop == end && !key.starts_with('0') ? position : 0;
}
}  // namespace

// A value of 16 bytes. The items of a list are contiguous in memory. An object is stored as alternating keys and
// values. If the keys are 1, 2, 3 …, the entries are sorted, so that they can be accessed by index.
struct Json::Node {
    Kind kind = Kind::Null;
    // True only if the keys are exactly 1 to `size` and the entries are in that order. `find` and
    // `valueAt` rely on this to turn a position into an address without comparing keys.
    bool hasNumberedKeys = false;
    std::uint16_t depth = 0;  // The number of levels below this one.
    std::uint32_t size = 0;   // The bytes of a text, the items of a list or the entries of an object.
    // `kind` tells which member is valid. Null uses none of them.
    union {
        long long integer = 0;
        std::uint64_t positive;
        double real;
        const char* text;
        const Node* items;  // For a row, the first item contains `columns` and the entries follow.
        ColumnChecker* columns;
    };

    std::string_view view() const { return {text, size}; }
    bool isObject() const { return kind == Kind::Object || kind == Kind::Row; }
    // Adds 1 for a row, to step over the item that contains `columns`.
    const Node* fields() const { return items + (kind == Kind::Row); }
    const Node* find(std::string_view key) const {
        if (hasNumberedKeys) {
            const std::uint32_t position = positionFromKey(key);
            return position > 0 && position <= size ? valueAt(position - 1) : nullptr;
        }
        // Other keys are compared one by one, so if a key occurs twice, the first entry is found.
        const Node* field = fields();
        for (const Node* end = field + 2 * std::size_t(size); field != end; field += 2)
            if (field->view() == key) return field + 1;
        return nullptr;
    }
    // The value at index 1 is field 3, after key, value and key.
    const Node* valueAt(std::size_t index) const { return fields() + 2 * index + 1; }
    void deepenFor(const Node& part) { depth = std::max<std::uint16_t>(depth, part.depth + 1); }
    Node asNumber() const;
    void write(std::string& json) const;
};

// Reports columns that the code reads although no row of the table has them, which usually are misspelt names.
struct Json::ColumnChecker {
    std::string tableName;
    const Node* rows = nullptr;
    ErrorHandler onError = nullptr;
    std::mutex mutex;  // Stand-in servers read tables from several threads.
    // Contains every name looked up here, whether or not a column was found, so that the search
    // through all rows and the message happen once per name.
    std::set<std::string, std::less<>> checkedNames;

    void reportIfMissing(std::string_view key) {
        // The lock is held while the handler runs, so a handler must not read a missing column of
        // the same table.
        const std::lock_guard lock(mutex);
        if (checkedNames.contains(key)) return;
        checkedNames.emplace(key);
        const auto hasColumn = [&](const Node& row) { return row.isObject() && row.find(key); };
        if (std::any_of(rows->items, rows->items + rows->size, hasColumn)) return;
        const std::string message = fmt::format("{}: there is no column \"{}\"", tableName, key);
        onError ? onError(message) : logDefect("{}", message);
    }
};

// Owns the memory of all nodes and texts of a value.
struct Json::Document {
    Node root;
    // Rows keep a pointer to this member, so a document must stay at its address. It is therefore
    // held by a shared pointer and not moved.
    ColumnChecker columns;
    bool rejectsDuplicateKeys = false;
    std::string errorText;  // "" if the text that was read last is valid.

    explicit Document(std::size_t firstBlock = 0) : blockSize_(firstBlock) {}
    static Json valueOf(std::shared_ptr<Document> document) {
        // The error replaces only the root. The nodes below it stay allocated until the document
        // is freed.
        if (document->root.depth > maxDepth) document->root = document->text("nested too deeply", Kind::ParseError);
        // This address is taken before `document` is moved from. The pointer built from both
        // refers to the root but keeps the whole document alive.
        const Node* root = &document->root;
        return Json(std::shared_ptr<const Node>(std::move(document), root));
    }

    Node* nodes(std::size_t count) {
        Node* nodes = reinterpret_cast<Node*>(allocate(count * sizeof(Node)));
        // The default member initializers of `Node` still run here, so each new node is null until
        // it is assigned.
        std::uninitialized_default_construct_n(nodes, count);
        return nodes;
    }
    Node text(std::string_view text, Kind kind = Kind::Text) {
        // The copy has no terminating zero; its length is in `size`.
        char* copy = allocate(text.size());
        std::copy(text.begin(), text.end(), copy);
        return {.kind = kind, .size = std::uint32_t(text.size()), .text = copy};
    }
    void findDuplicateKey(const Node& object);
    // `entries` must point to the first key, which for a row is the second item.
    static void sortNumberedKeys(Node& object, Node* entries);
    Node copy(const Node& node);  // A deep copy, so that a small value does not keep a large document in memory.
    Node read(simdjson::dom::element element, ColumnChecker* columnsOfRow = nullptr);
    simdjson::error_code read(const char* json, std::size_t length, Node& into, ColumnChecker* columnsOfRow = nullptr);

private:
    char* allocate(std::size_t bytes) {
        // Rounds up so that the next allocation is aligned for a node, even after a text. With an
        // alignment of 8, 5 bytes take 8 and 8 bytes remain 8.
        bytes = (bytes + alignof(Node) - 1) / alignof(Node) * alignof(Node);
        // The rest of the old block is given up. Existing blocks are not resized, because nodes
        // and texts point into them. A request larger than the block size gets a block of its own
        // length, which is also the size for later ones.
        if (bytes > freeBytes_) {
            freeBytes_ = blockSize_ = std::max(bytes, blockSize_);
            blocks_.push_back(std::make_unique_for_overwrite<char[]>(freeBytes_));
            nextFree_ = blocks_.back().get();
        }
        freeBytes_ -= bytes;
        return std::exchange(nextFree_, nextFree_ + bytes);
    }

    std::vector<std::unique_ptr<char[]>> blocks_;
    std::size_t blockSize_, freeBytes_ = 0;
    char* nextFree_ = nullptr;
};

Json::Node Json::Document::read(simdjson::dom::element element, ColumnChecker* columnsOfRow) {
    using Type = simdjson::dom::element_type;
    switch (element.type()) {
        case Type::NULL_VALUE:
            return {};
        case Type::BOOL:
            return {.kind = Kind::Bool, .integer = bool(element)};
        case Type::INT64:
            return {.kind = Kind::Integer, .integer = std::int64_t(element)};
        // The parser uses this type only for integers above the range of `int64_t`.
        case Type::UINT64:
            return {.kind = Kind::Unsigned, .positive = std::uint64_t(element)};
        case Type::DOUBLE:
            return {.kind = Kind::Real, .real = double(element)};
        case Type::STRING:
            return text(std::string_view(element));
        case Type::ARRAY: {
            const simdjson::dom::array array = element;
            // Counted by iterating, because the parser's own `size()` stops at 0xFFFFFF.
            Node list{.kind = Kind::List, .size = std::uint32_t(std::distance(array.begin(), array.end()))};
            Node* item = nodes(list.size);
            list.items = item;
            for (const auto part : array) {
                *item = read(part);
                list.deepenFor(*item++);
            }
            return list;
        }
        case Type::OBJECT:
            break;
    }
    const simdjson::dom::object fields = element;
    // Parts are read without `columnsOfRow`, so objects inside a row are ordinary ones and their
    // missing keys are not reported.
    Node object{.kind = columnsOfRow ? Kind::Row : Kind::Object,
                .size = std::uint32_t(std::distance(fields.begin(), fields.end()))};
    Node* item = nodes(2 * std::size_t(object.size) + (columnsOfRow != nullptr));
    object.items = item;
    if (columnsOfRow) *item++ = {.columns = columnsOfRow};
    Node* const entries = item;
    for (const auto [key, part] : fields) {
        *item++ = text(key);
        *item = read(part);
        object.deepenFor(*item++);
    }
    sortNumberedKeys(object, entries);
    if (rejectsDuplicateKeys) findDuplicateKey(object);
    return object;
}

// Sorting brings equal keys together. Without a duplicate, `errorText` stays as it is, so that an
// error found in a nested object, which is read earlier, is not lost.
void Json::Document::findDuplicateKey(const Node& object) {
    std::vector<std::string_view> keys;
    keys.reserve(object.size);
    for (std::uint32_t i = 0; i < object.size; ++i) keys.push_back(object.fields()[2 * i].view());
    std::ranges::sort(keys);
    if (const auto duplicate = std::ranges::adjacent_find(keys); duplicate != keys.end())
        errorText = duplicateKeyError(*duplicate);
}

void Json::Document::sortNumberedKeys(Node& object, Node* entries) {
    const std::uint32_t size = object.size;
    // The index of the entry for each position, or `size` if it is still unknown. Empty while all entries are in order.
    std::vector<std::uint32_t> entryIndices;
    for (std::uint32_t i = 0; i < size; ++i) {
        const std::uint32_t position = positionFromKey(entries[2 * i].view());
        // Nothing has been moved at this point, so an object with any other key keeps its original
        // order.
        if (position == 0 || position > size) return;
        if (position == i + 1 && entryIndices.empty()) continue;
        if (entryIndices.empty()) {
            // All earlier entries were in order, so their indices are filled in afterwards. For
            // the keys "2", "1", the list begins as {2, 2}, where 2 means unknown, becomes {2, 0}
            // and ends as {1, 0}.
            entryIndices.assign(size, size);
            std::iota(entryIndices.begin(), entryIndices.begin() + i, 0u);
        }
        const bool isDuplicate = std::exchange(entryIndices[position - 1], i) != size;
        if (isDuplicate) return;
    }
    // Here `size` different positions between 1 and `size` were found, so none is missing.
    object.hasNumberedKeys = size > 0;
    if (entryIndices.empty()) return;
    // A copy is needed because the sorted entries overwrite the unsorted ones.
    const std::vector<Node> unsorted(entries, entries + 2 * std::size_t(size));
    for (std::uint32_t i = 0; i < size; ++i)
        std::copy_n(unsorted.begin() + 2 * std::ptrdiff_t(entryIndices[i]), 2, entries + 2 * std::size_t(i));
}

Json::Node Json::Document::copy(const Node& node) {
    if (node.kind == Kind::Text) return text(node.view());
    // The other kinds have their whole value within the node.
    if (node.kind != Kind::List && !node.isObject()) return node;
    const std::size_t count = node.isObject() ? 2 * std::size_t(node.size) : node.size;
    const Node* const from = node.isObject() ? node.fields() : node.items;
    Node* const to = nodes(count);
    std::transform(from, from + count, to, [this](const Node& part) { return copy(part); });
    // A copied row becomes an ordinary object, because its checker belongs to the old document and
    // might be freed before the copy.
    return {.kind = node.isObject() ? Kind::Object : Kind::List,
            .hasNumberedKeys = node.hasNumberedKeys,
            .depth = node.depth,
            .size = node.size,
            .items = to};
}

// The text must be followed by `SIMDJSON_PADDING` readable bytes.
simdjson::error_code Json::Document::read(const char* json, std::size_t length, Node& into,
                                          ColumnChecker* columnsOfRow) {
    // Each thread reuses its own parser and the memory of that parser. An element refers to this
    // memory, so it must be converted to nodes before the next parse.
    thread_local simdjson::dom::parser parser;
    simdjson::dom::element element;
    // With `false`, the parser reads the text in place instead of copying it, which is why the
    // padding is required.
    const auto error = parser.parse(json, length, false).get(element);
    // Callers that reject duplicate keys must check `errorText`, because the returned code covers
    // only errors of the parser. After such an error, `into` is unchanged.
    errorText.clear();
    if (error)
        errorText = simdjson::error_message(error);
    else
        into = read(element, columnsOfRow);
    if (parser.capacity() > maxKeptCapacity) parser = simdjson::dom::parser();
    return error;
}

namespace {

// Returns the line of the first syntax error, since the parser does not report it. A missing comma belongs to the line
// of the value before it.
int findErrorLine(std::string_view json) {
    std::string closingBrackets;  // The brackets that must still follow, the next one last.
    bool expectsValue = true;     // Otherwise a comma, a colon or a closing bracket must follow.
    int line = 1, previousLine = 1;
    char previous = ' ';
    for (std::size_t i = 0; i < json.size(); ++i) {
        const char c = json[i];
        if (c == '\n') ++line;
        if (c == ' ' || c == '\t' || c == '\r' || c == '\n') continue;
        if (c == '}' || c == ']') {
            // Reports a bracket that closes nothing or the wrong kind, or that follows a comma.
            if (closingBrackets.empty() || closingBrackets.back() != c || previous == ',') return previousLine;
            closingBrackets.pop_back();
            expectsValue = false;
        } else if (c == ',' || c == ':') {
            // A comma or colon is an error where a value is still due, as in "[,".
            if (std::exchange(expectsValue, true)) return line;
        } else {
            if (!expectsValue) return previousLine;
            // After an opening bracket a value may follow, but a closing bracket is accepted too,
            // since that branch does not look at `expectsValue`.
            expectsValue = c == '{' || c == '[';
            if (expectsValue) closingBrackets += c == '{' ? '}' : ']';
            if (c == '"')
                for (++i; i < json.size() && json[i] != '"'; ++i) i += json[i] == '\\';
            else if (!expectsValue)
                i = std::min(json.find_first_of(" \t\r\n,:}]", i), json.size()) - 1;
        }
        previousLine = line;
        previous = c;
    }
    // The text ended too early, for example without a closing bracket, so the last line with
    // content is returned.
    return previousLine;
}

}  // namespace

Json Json::parse(std::string_view json) {
    constexpr std::string_view byteOrderMark = "\xEF\xBB\xBF";
    if (json.starts_with(byteOrderMark)) json.remove_prefix(byteOrderMark.size());
    // The size is an estimate. If it is too small, `allocate` adds more blocks.
    const auto document = std::make_shared<Document>(2 * json.size());
    std::string padded;
    const auto read = [&](std::string_view text) {
        // The reserved capacity behind the text provides the padding.
        padded.reserve(text.size() + simdjson::SIMDJSON_PADDING);
        padded = text;
        return document->read(padded.data(), padded.size(), document->root);
    };
    auto error = read(json);
    // The second attempt clears the error of the first. Other errors are not retried, since
    // repairing characters would not help.
    if (error == simdjson::UTF8_ERROR)
        error = read(utf8::toValidUtf8(json));  // Servers may cut a name within a character.
    if (!document->errorText.empty() && json.find('\n') != json.npos)
        document->errorText = fmt::format("line {}: {}", findErrorLine(json), document->errorText);
    // The message becomes the root, where `parseError` finds it, while all other reads see null.
    if (!document->errorText.empty()) document->root = document->text(document->errorText, Kind::ParseError);
    return Document::valueOf(document);
}

Json Json::parseLines(std::string_view text, std::string_view sourceName, ErrorHandler onError) {
    const auto document = std::make_shared<Document>(2 * text.size());
    std::string padded;
    padded.reserve(text.size() + simdjson::SIMDJSON_PADDING);
    padded = text;

    // The rows must be contiguous, so one node per line is reserved in advance. The last line may
    // lack a newline, hence the 1.
    Node* const rows = document->nodes(std::size_t(std::count(text.begin(), text.end(), '\n')) + 1);
    Node& list = document->root = {.kind = Kind::List, .items = rows};
    document->columns.tableName = sourceName;
    document->columns.rows = &list;
    document->columns.onError = onError;
    document->rejectsDuplicateKeys = true;
    std::size_t start = 0;
    for (int line = 1; start < padded.size(); ++line) {
        const std::size_t end = std::min(padded.find('\n', start), padded.size());
        // In a blank line the search gets as far as the newline, which is `end`, or finds nothing
        // in the rest of the text, which gives `npos`.
        if (padded.find_first_not_of(" \t\r", start) < end) {
            // `size` grows only after a valid line, so the next line overwrites the node of an
            // ignored one and the list has no gaps.
            Node& row = rows[list.size];
            // The lines that follow serve as padding for this one, and the reserved capacity does
            // so for the last.
            document->read(padded.data() + start, end - start, row, &document->columns);
            if (document->errorText.empty()) {
                list.deepenFor(row);
                ++list.size;
            } else {
                const std::string message =
                    fmt::format("{}: line {} ignored: {}", sourceName, line, document->errorText);
                onError ? onError(message) : logError("{}", message);
            }
        }
        start = end + 1;
    }
    return Document::valueOf(document);
}

bool Json::isWellFormed() const {
    return !node_ || node_->kind != Kind::ParseError;
}

std::string Json::parseError() const {
    return isWellFormed() ? std::string() : std::string(node_->view());
}

bool Json::isNull() const {
    return !node_ || node_->kind == Kind::Null || node_->kind == Kind::ParseError;
}

bool Json::isList() const {
    return node_ && node_->kind == Kind::List;
}

bool Json::isObject() const {
    return node_ && node_->isObject();
}

Json Json::operator[](std::string_view key) const {
    // The key "3" becomes index 2. Any key that is not a position becomes -1, which reads as null.
    if (isList()) return (*this)[std::ptrdiff_t(positionFromKey(key)) - 1];
    if (!isObject()) return {};
    if (const Node* found = node_->find(key)) return fromNode(found);
    // A column that is present but null has been found above, so it is not reported.
    if (node_->kind == Kind::Row) node_->items->columns->reportIfMissing(key);
    return {};
}

Json Json::operator[](std::ptrdiff_t index) const {
    if (index < 0 || std::size_t(index) >= listSize()) return {};
    if (isList()) return fromNode(node_->items + index);
    // Any other value is its own single item. The check against `listSize` has already limited the
    // index to 0.
    return isObject() && node_->hasNumberedKeys ? fromNode(node_->valueAt(std::size_t(index))) : *this;
}

std::size_t Json::listSize() const {
    if (isNull()) return 0;
    if (isList()) return node_->size;
    // {} has 0 items, {"1": 5, "2": 6} has 2, and {"id": 5} or a plain number has 1.
    return isObject() && (node_->size == 0 || node_->hasNumberedKeys) ? node_->size : 1;
}

bool Json::containsNumber(long long number) const {
    return std::any_of(begin(), end(), [=](const Json& item) { return item.toLong() == number; });
}

std::vector<Json::Entry> Json::entries() const {
    // Null items of a list are left out, but the others keep their positions: [7, null, 9] gives
    // the keys "1" and "3". Objects keep their null values.
    std::vector<Entry> all;
    if (isList())
        for (std::uint32_t i = 0; i < node_->size; ++i)
            if (const Json part = fromNode(node_->items + i); !part.isNull())
                all.push_back({std::to_string(i + 1), part});
    if (!isObject()) return all;
    all.reserve(node_->size);
    const Node* field = node_->fields();
    for (std::uint32_t i = 0; i < node_->size; ++i, field += 2) all.push_back({fromNode(field), fromNode(field + 1)});
    return all;
}

// Converts booleans and texts that consist of a number. Returns a node of the kind `Null` for anything else.
Json::Node Json::Node::asNumber() const {
    if (kind == Kind::Bool) return {.kind = Kind::Integer, .integer = integer};
    if (kind == Kind::Integer || kind == Kind::Unsigned || kind == Kind::Real) return *this;
    if (kind != Kind::Text) return {};
    std::string_view digits = view();
    while (digits.starts_with(' ')) digits.remove_prefix(1);
    while (digits.ends_with(' ')) digits.remove_suffix(1);
    // Keeps out words and notations that `strtod` would accept, such as "inf", "nan" and "0x10".
    if (digits.empty() || digits.find_first_not_of("0123456789+-.eE") != digits.npos) return {};
    Node number{.kind = Kind::Integer};
    const char* const end = digits.data() + digits.size();
    // "12" is complete here. "1.5" stops at the point, "+5" is not accepted, and a number with too
    // many digits is out of range; these continue as real numbers.
    if (const auto [stop, error] = std::from_chars(digits.data(), end, number.integer);
        stop == end && error == std::errc())
        return number;
    // `strtod` needs a terminating zero, which the texts in a document lack.
    const std::string copy(digits);
    char* stop = nullptr;
    number = {.kind = Kind::Real, .real = std::strtod(copy.c_str(), &stop)};
    // "1-2" is not used up completely and "1e999" is infinite, so both give null.
    return stop == copy.c_str() + copy.size() && std::isfinite(number.real) ? number : Node();
}

int Json::toInt(int defaultValue) const {
    // `toLong` limits numbers to `maxInteger`, so this value can only be the default. A number
    // such as 5000000000 is then reduced to 2000000000.
    constexpr long long noNumber = maxInteger + 1;
    const long long number = toLong(noNumber);
    return number == noNumber ? defaultValue : int(clampMagnitude<long long>(maxInt, number));
}

long long Json::toLong(long long defaultValue) const {
    const Node number = node_ ? node_->asNumber() : Node();
    switch (number.kind) {
        case Kind::Integer:
            return clampMagnitude(maxInteger, number.integer);
        case Kind::Unsigned:
            // These numbers exceed `long long` and so are also above the limit.
            return maxInteger;
        case Kind::Real:
            // Clamping must come before the conversion, which is undefined for a number out of
            // range. The fraction is dropped: 2.7 becomes 2 and -2.7 becomes -2.
            return (long long)(clampMagnitude(double(maxInteger), number.real));
        default:
            return defaultValue;
    }
}

double Json::toDouble(double defaultValue) const {
    const Node number = node_ ? node_->asNumber() : Node();
    switch (number.kind) {
        case Kind::Integer:
            return double(number.integer);
        case Kind::Unsigned:
            return double(number.positive);
        case Kind::Real:
            return number.real;
        default:
            return defaultValue;
    }
}

bool Json::toBool(bool defaultValue) const {
    if (node_ && node_->kind == Kind::Text && (node_->view() == "true" || node_->view() == "false"))
        return node_->view() == "true";
    // The default passes through as 0 or 1. The texts "0" and "1" are read as numbers, and a text
    // such as "yes" gives the default.
    return toDouble(defaultValue) != 0;
}

std::string Json::toString(std::string_view defaultValue) const {
    if (isNull() || isList() || isObject()) return std::string(defaultValue);
    // A text is returned as it is, whereas `write` would add quotes and escapes.
    if (node_->kind == Kind::Text) return std::string(node_->view());
    std::string text;
    node_->write(text);
    return text;
}

std::string Json::toJson() const {
    std::string json;
    // `node_` can be empty here, so this case must not reach `write`.
    if (isNull()) return "null";
    node_->write(json);
    return json;
}

void Json::Node::write(std::string& json) const {
    const auto out = std::back_inserter(json);
    switch (kind) {
        case Kind::Null:
        case Kind::ParseError:
            json += "null";
            break;
        case Kind::Bool:
            json += integer ? "true" : "false";
            break;
        case Kind::Integer:
            fmt::format_to(out, "{}", integer);
            break;
        case Kind::Unsigned:
            fmt::format_to(out, "{}", positive);
            break;
        case Kind::Real:
            fmt::format_to(out, "{}", real);
            break;
        case Kind::Text:
            if (!simdjson::validate_utf8(view())) {
                // The temporary node only borrows `repaired`, which lives until the nested call
                // returns. That call must find valid text, or it would repeat the repair.
                const std::string repaired = utf8::toValidUtf8(view());
                return Node{.kind = Kind::Text, .size = std::uint32_t(repaired.size()), .text = repaired.data()}.write(
                    json);
            }
            json += '"';
            for (const char c : view()) {
                if (c == '"' || c == '\\') json += '\\';
                if (static_cast<unsigned char>(c) < ' ')
                    fmt::format_to(out, "\\u{:04x}", c);
                else
                    json += c;
            }
            json += '"';
            break;
        case Kind::List:
            json += '[';
            for (std::uint32_t i = 0; i < size; ++i) {
                if (i > 0) json += ',';
                items[i].write(json);
            }
            json += ']';
            break;
        case Kind::Object:
        case Kind::Row:
            json += '{';
            for (std::uint32_t i = 0; i < size; ++i) {
                if (i > 0) json += ',';
                fields()[2 * i].write(json);
                json += ':';
                fields()[2 * i + 1].write(json);
            }
            json += '}';
            break;
    }
}

Json::Json(const char* text) : Json(text ? Json(std::string_view(text)) : Json()) {}

Json::Json(std::string_view text) {
    const auto document = std::make_shared<Document>();
    // The text is stored, not parsed, so "[1]" remains a text of three characters.
    document->root = document->text(text);
    *this = Document::valueOf(document);
}

// Booleans and numbers need no further memory, so a single node without a document suffices.
Json::Json(bool boolean, BooleanTag) : node_(std::make_shared<Node>(Node{.kind = Kind::Bool, .integer = boolean})) {}

Json::Json(long long number, IntegerTag)
    : node_(std::make_shared<Node>(Node{.kind = Kind::Integer, .integer = number})) {}

Json::Json(double number, RealTag) {
    // JSON cannot express infinity or NaN, so they become null.
    if (std::isfinite(number)) node_ = std::make_shared<Node>(Node{.kind = Kind::Real, .real = number});
}

Json Json::array(const std::vector<Json>& items) {
    const auto document = std::make_shared<Document>(items.size() * sizeof(Node));
    Node* item = document->nodes(items.size());
    document->root = {.kind = Kind::List, .size = std::uint32_t(items.size()), .items = item};
    for (const Json& value : items) {
        // A null item, including a failed parse, leaves the node as it was created, which is null.
        // Its error message is not carried over.
        if (!value.isNull()) *item = document->copy(*value.node_);
        document->root.deepenFor(*item++);
    }
    return Document::valueOf(document);
}

Json Json::object(const std::vector<Entry>& entries) {
    const auto document = std::make_shared<Document>(2 * entries.size() * sizeof(Node));
    Node* const items = document->nodes(2 * entries.size());
    document->root = {.kind = Kind::Object, .size = std::uint32_t(entries.size()), .items = items};
    Node* item = items;
    for (const Entry& entry : entries) {
        *item++ = document->text(entry.key.toString());
        if (!entry.value.isNull()) *item = document->copy(*entry.value.node_);
        document->root.deepenFor(*item++);
    }
    // Entries built with the keys 1, 2, 3 … in any order thus also read as a list.
    Document::sortNumberedKeys(document->root, items);
    return Document::valueOf(document);
}

Json Json::with(const std::vector<Entry>& newEntries) const {
    std::vector<Entry> all = entries();
    for (const Entry& entry : newEntries) {
        const auto hasSameKey = [&](const Entry& other) { return other.key.toString() == entry.key.toString(); };
        const auto existing = std::find_if(all.begin(), all.end(), hasSameKey);
        // A replaced entry keeps its place and a new one goes to the end. A null value is stored
        // like any other and does not remove the key.
        if (existing != all.end())
            existing->value = entry.value;
        else
            all.push_back(entry);
    }
    // The result is an object even if this value is a list, whose entries then have numbered keys.
    return object(all);
}

std::string duplicateKeyError(std::string_view key) {
    return fmt::format("duplicate key \"{}\"", key);
}

std::ostream& operator<<(std::ostream& out, const Json& value) {
    return out << value.toJson();
}
