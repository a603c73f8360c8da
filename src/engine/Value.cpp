#include "engine/Value.h"

#include <simdjson.h>

#include <charconv>
#include <cstdlib>
#include <limits>
#include <mutex>
#include <ostream>
#include <set>

#include "engine/Log.h"
#include "engine/Utf8.h"

namespace {
enum class Kind : std::uint8_t { Null, Bool, Whole, Unsigned, Real, Text, List, Object, Row, Broken };
constexpr int deepest = 1100;  // levels of a built value, as each takes some stack; the parser itself stops at 1024
constexpr std::size_t keptCapacity = 1 << 20;  // of the parser's memory, in bytes of JSON

// Whoever adds something to a number that is told stays in its range, whatever that is.
constexpr long long mostWhole = 4'000'000'000'000'000'000;
constexpr int mostInt = 2'000'000'000;

template <class Number>
Number within(Number most, Number number) {
    return std::clamp(number, -most, most);
}

// The place that a key names where a map is counted: "1" is the first. 0: none.
std::uint32_t placeOf(std::string_view key) {
    std::uint32_t place = 0;
    const char* const end = key.data() + key.size();
    const auto [stop, error] = std::from_chars(key.data(), end, place);
    return error == std::errc() && stop == end && !key.starts_with('0') ? place : 0;
}
}  // namespace

// One value: 16 bytes. The items of a list lie side by side, as do the keys and values of an object in turn. Those of a
// map whose keys are 1, 2, 3 … stand in this order, so that it is read as fast as a list.
struct Value::Node {
    Kind kind = Kind::Null;
    bool isCounted = false;  // such a map
    std::uint16_t depth = 0;
    std::uint32_t size = 0;  // of a text in bytes, of a list or object in items or entries
    union {
        long long whole = 0;
        std::uint64_t positive;
        double real;
        const char* text;
        const Node* items;  // a row has one more in front: its table's columns
        Columns* columns;
    };

    std::string_view view() const { return {text, size}; }
    bool isObject() const { return kind == Kind::Object || kind == Kind::Row; }
    const Node* fields() const { return items + (kind == Kind::Row); }
    const Node* find(std::string_view key) const {
        if (isCounted) {
            const std::uint32_t place = placeOf(key);
            return place > 0 && place <= size ? valueAt(place - 1) : nullptr;
        }
        const Node* field = fields();
        for (const Node* end = field + 2 * std::size_t(size); field != end; field += 2)
            if (field->view() == key) return field + 1;
        return nullptr;
    }
    const Node* valueAt(std::size_t place) const { return fields() + 2 * place + 1; }
    void holds(const Node& part) { depth = std::max<std::uint16_t>(depth, part.depth + 1); }
    Node asNumber() const;
    void write(std::string& json) const;
};

// Notices when somebody asks the rows of a table for a column that none of them has: a misspelt name.
struct Value::Columns {
    std::string table;
    const Node* rows = nullptr;
    Hears who = nullptr;
    std::mutex mutex;  // those beside the game are many
    std::set<std::string, std::less<>> judged;

    void missed(std::string_view key) {
        const std::lock_guard lock(mutex);
        if (judged.contains(key)) return;
        judged.emplace(key);
        const auto has = [&](const Node& row) { return row.isObject() && row.find(key); };
        if (std::none_of(rows->items, rows->items + rows->size, has))
            who ? who(fmt::format("{}: no row has a column {}", table, key))
                : logMissing("{}: no row has a column {}", table, key);
    }
};

// Owns what its values point to.
struct Value::Document {
    Node root;
    Columns columns;
    bool refusesTwins = false;
    std::string mistake;

    explicit Document(std::size_t firstBlock = 0) : blockSize_(firstBlock) {}
    static Value valueOf(std::shared_ptr<Document> document) {
        if (document->root.depth > deepest) document->root = document->text("nested too deeply", Kind::Broken);
        const Node* root = &document->root;
        return Value(std::shared_ptr<const Node>(std::move(document), root));
    }

    Node* nodes(std::size_t count) {
        Node* made = reinterpret_cast<Node*>(take(count * sizeof(Node)));
        std::uninitialized_default_construct_n(made, count);
        return made;
    }
    Node text(std::string_view text, Kind kind = Kind::Text) {
        char* copy = take(text.size());
        std::copy(text.begin(), text.end(), copy);
        return {.kind = kind, .size = std::uint32_t(text.size()), .text = copy};
    }
    void findTwins(const Node& object);
    static void sortIfCounted(Node& object, Node* entries);
    Node copy(const Node& node);  // all of it, so that a small value never keeps a large reply
    Node read(simdjson::dom::element element, Columns* columnsOfRow = nullptr);
    simdjson::error_code read(const char* json, std::size_t length, Node& into, Columns* columnsOfRow = nullptr);

private:
    char* take(std::size_t bytes) {
        bytes = (bytes + alignof(Node) - 1) / alignof(Node) * alignof(Node);
        if (bytes > left_) {
            left_ = blockSize_ = std::max(bytes, blockSize_);
            blocks_.push_back(std::make_unique_for_overwrite<char[]>(left_));
            next_ = blocks_.back().get();
        }
        left_ -= bytes;
        return std::exchange(next_, next_ + bytes);
    }

    std::vector<std::unique_ptr<char[]>> blocks_;
    std::size_t blockSize_, left_ = 0;
    char* next_ = nullptr;
};

Value::Node Value::Document::read(simdjson::dom::element element, Columns* columnsOfRow) {
    using Type = simdjson::dom::element_type;
    switch (element.type()) {
        case Type::NULL_VALUE:
            return {};
        case Type::BOOL:
            return {.kind = Kind::Bool, .whole = bool(element)};
        case Type::INT64:
            return {.kind = Kind::Whole, .whole = std::int64_t(element)};
        case Type::UINT64:
            return {.kind = Kind::Unsigned, .positive = std::uint64_t(element)};
        case Type::DOUBLE:
            return {.kind = Kind::Real, .real = double(element)};
        case Type::STRING:
            return text(std::string_view(element));
        case Type::ARRAY: {
            const simdjson::dom::array array = element;
            Node list{.kind = Kind::List, .size = std::uint32_t(std::distance(array.begin(), array.end()))};
            Node* item = nodes(list.size);
            list.items = item;
            for (const auto part : array) list.holds(*item++ = read(part));
            return list;
        }
        case Type::OBJECT:
            break;
    }
    const simdjson::dom::object fields = element;
    Node object{.kind = columnsOfRow ? Kind::Row : Kind::Object,
                .size = std::uint32_t(std::distance(fields.begin(), fields.end()))};
    Node* item = nodes(2 * std::size_t(object.size) + (columnsOfRow != nullptr));
    object.items = item;
    if (columnsOfRow) *item++ = {.columns = columnsOfRow};
    Node* const entries = item;
    for (const auto [key, part] : fields) {
        *item++ = text(key);
        object.holds(*item++ = read(part));
    }
    sortIfCounted(object, entries);
    if (refusesTwins) findTwins(object);
    return object;
}

void Value::Document::findTwins(const Node& object) {
    std::vector<std::string_view> keys;
    keys.reserve(object.size);
    for (std::uint32_t i = 0; i < object.size; ++i) keys.push_back(object.fields()[2 * i].view());
    std::ranges::sort(keys);
    if (const auto twin = std::ranges::adjacent_find(keys); twin != keys.end())
        mistake = fmt::format("it says twice what {} is", *twin);
}

void Value::Document::sortIfCounted(Node& object, Node* entries) {
    const std::uint32_t size = object.size;
    std::vector<std::uint32_t> entryAt;  // by place; `size` where none is known yet
    for (std::uint32_t i = 0; i < size; ++i) {
        const std::uint32_t place = placeOf(entries[2 * i].view());
        if (place == 0 || place > size) return;
        if (place == i + 1 && entryAt.empty()) continue;
        if (entryAt.empty()) {
            entryAt.assign(size, size);
            for (std::uint32_t before = 0; before < i; ++before) entryAt[before] = before;
        }
        if (std::exchange(entryAt[place - 1], i) != size) return;  // it is there twice
    }
    object.isCounted = size > 0;
    if (entryAt.empty()) return;
    const std::vector<Node> asWritten(entries, entries + 2 * std::size_t(size));
    for (std::uint32_t i = 0; i < size; ++i)
        std::copy_n(asWritten.begin() + 2 * std::ptrdiff_t(entryAt[i]), 2, entries + 2 * std::size_t(i));
}

Value::Node Value::Document::copy(const Node& node) {
    if (node.kind == Kind::Text) return text(node.view());
    if (node.kind != Kind::List && !node.isObject()) return node;
    const std::size_t count = node.isObject() ? 2 * std::size_t(node.size) : node.size;
    const Node* const from = node.isObject() ? node.fields() : node.items;
    Node* const to = nodes(count);
    std::transform(from, from + count, to, [this](const Node& part) { return copy(part); });
    return {.kind = node.isObject() ? Kind::Object : Kind::List,
            .isCounted = node.isCounted,
            .depth = node.depth,
            .size = node.size,
            .items = to};
}

// The text has to be followed by readable padding.
simdjson::error_code Value::Document::read(const char* json, std::size_t length, Node& into, Columns* columnsOfRow) {
    thread_local simdjson::dom::parser parser;
    simdjson::dom::element element;
    const auto error = parser.parse(json, length, false).get(element);
    mistake.clear();
    if (error)
        mistake = simdjson::error_message(error);
    else
        into = read(element, columnsOfRow);
    if (parser.capacity() > keptCapacity) parser = simdjson::dom::parser();
    return error;
}

namespace {

// Where a text stops being JSON, which the parser does not tell: a comma that is missing is so behind the last word.
int lineOfMistake(std::string_view json) {
    std::string open;        // what has still to be closed
    bool wanted = true;      // a value is; else a comma, a colon or an end
    int line = 1, last = 1;  // that of the last word
    char before = ' ';
    for (std::size_t i = 0; i < json.size(); ++i) {
        const char c = json[i];
        if (c == '\n') ++line;
        if (c == ' ' || c == '\t' || c == '\r' || c == '\n') continue;
        if (c == '}' || c == ']') {
            if (open.empty() || open.back() != c || before == ',') return last;
            open.pop_back();
            wanted = false;
        } else if (c == ',' || c == ':') {
            if (std::exchange(wanted, true)) return line;
        } else {
            if (!wanted) return last;
            wanted = c == '{' || c == '[';
            if (wanted) open += c == '{' ? '}' : ']';
            if (c == '"')
                for (++i; i < json.size() && json[i] != '"'; ++i) i += json[i] == '\\';
            else if (!wanted)
                i = std::min(json.find_first_of(" \t\r\n,:}]", i), json.size()) - 1;
        }
        last = line;
        before = c;
    }
    return last;
}

}  // namespace

Value Value::parse(std::string_view json) {
    if (json.starts_with("\xEF\xBB\xBF")) json.remove_prefix(3);
    const auto document = std::make_shared<Document>(2 * json.size());
    std::string padded;
    const auto read = [&](std::string_view text) {
        padded.reserve(text.size() + simdjson::SIMDJSON_PADDING);
        padded = text;
        return document->read(padded.data(), padded.size(), document->root);
    };
    auto error = read(json);
    if (error == simdjson::UTF8_ERROR) error = read(utf8::repaired(json));  // a name cut in the middle of a character
    if (!document->mistake.empty() && json.find('\n') != json.npos)
        document->mistake = fmt::format("line {}: {}", lineOfMistake(json), document->mistake);
    if (!document->mistake.empty()) document->root = document->text(document->mistake, Kind::Broken);
    return Document::valueOf(document);
}

Value Value::parseLines(std::string_view text, std::string_view name, Hears who) {
    const auto document = std::make_shared<Document>(2 * text.size());
    std::string padded;
    padded.reserve(text.size() + simdjson::SIMDJSON_PADDING);
    padded = text;

    Node* const rows = document->nodes(std::size_t(std::count(text.begin(), text.end(), '\n')) + 1);
    Node& list = document->root = {.kind = Kind::List, .items = rows};
    document->columns.table = name;
    document->columns.rows = &list;
    document->columns.who = who;
    document->refusesTwins = true;
    std::size_t start = 0;
    for (int line = 1; start < padded.size(); ++line) {
        const std::size_t end = std::min(padded.find('\n', start), padded.size());
        if (padded.find_first_not_of(" \t\r", start) < end) {
            Node& row = rows[list.size];
            document->read(padded.data() + start, end - start, row, &document->columns);
            if (document->mistake.empty()) {
                list.holds(row), ++list.size;
            } else {
                const std::string mistake = fmt::format("{}: line {} is left out: {}", name, line, document->mistake);
                who ? who(mistake) : logError("{}", mistake);
            }
        }
        start = end + 1;
    }
    return Document::valueOf(document);
}

bool Value::ok() const {
    return !node_ || node_->kind != Kind::Broken;
}

std::string Value::error() const {
    return ok() ? std::string() : std::string(node_->view());
}

bool Value::isNull() const {
    return !node_ || node_->kind == Kind::Null || node_->kind == Kind::Broken;
}

bool Value::isList() const {
    return node_ && node_->kind == Kind::List;
}

bool Value::isObject() const {
    return node_ && node_->isObject();
}

Value Value::operator[](std::string_view key) const {
    if (isList()) return (*this)[std::ptrdiff_t(placeOf(key)) - 1];
    if (!isObject()) return {};
    if (const Node* found = node_->find(key)) return at(found);
    if (node_->kind == Kind::Row) node_->items->columns->missed(key);
    return {};
}

Value Value::operator[](std::ptrdiff_t index) const {
    if (index < 0 || std::size_t(index) >= size()) return {};
    if (isList()) return at(node_->items + index);
    return isObject() && node_->isCounted ? at(node_->valueAt(std::size_t(index))) : *this;
}

std::size_t Value::size() const {
    if (isNull()) return 0;
    if (isList()) return node_->size;
    return isObject() && (node_->size == 0 || node_->isCounted) ? node_->size : 1;
}

bool Value::holds(long long number) const {
    return std::any_of(begin(), end(), [=](const Value& one) { return one.toLong() == number; });
}

std::vector<Value::Entry> Value::entries() const {
    std::vector<Entry> all;
    if (isList())
        for (std::uint32_t i = 0; i < node_->size; ++i)
            if (const Value part = at(node_->items + i); !part.isNull()) all.push_back({std::to_string(i + 1), part});
    if (!isObject()) return all;
    all.reserve(node_->size);
    const Node* field = node_->fields();
    for (std::uint32_t i = 0; i < node_->size; ++i, field += 2) all.push_back({at(field), at(field + 1)});
    return all;
}

// What a text says when all of it is a number; Null when there is none.
Value::Node Value::Node::asNumber() const {
    if (kind == Kind::Bool) return {.kind = Kind::Whole, .whole = whole};
    if (kind == Kind::Whole || kind == Kind::Unsigned || kind == Kind::Real) return *this;
    if (kind != Kind::Text) return {};
    std::string_view digits = view();
    while (digits.starts_with(' ')) digits.remove_prefix(1);
    while (digits.ends_with(' ')) digits.remove_suffix(1);
    if (digits.empty() || digits.find_first_not_of("0123456789+-.eE") != digits.npos) return {};
    Node number{.kind = Kind::Whole};
    const char* const end = digits.data() + digits.size();
    if (const auto [stop, error] = std::from_chars(digits.data(), end, number.whole);
        stop == end && error == std::errc())
        return number;
    const std::string copy(digits);
    char* stop = nullptr;
    number = {.kind = Kind::Real, .real = std::strtod(copy.c_str(), &stop)};
    return stop == copy.c_str() + copy.size() && std::isfinite(number.real) ? number : Node();
}

int Value::toInt(int otherwise) const {
    constexpr long long none = mostWhole + 1;
    const long long number = toLong(none);
    return number == none ? otherwise : int(within<long long>(mostInt, number));
}

long long Value::toLong(long long otherwise) const {
    const Node number = node_ ? node_->asNumber() : Node();
    switch (number.kind) {
        case Kind::Whole:
            return within(mostWhole, number.whole);
        case Kind::Unsigned:
            return mostWhole;
        case Kind::Real:
            return (long long)(within(double(mostWhole), number.real));
        default:
            return otherwise;
    }
}

double Value::toDouble(double otherwise) const {
    const Node number = node_ ? node_->asNumber() : Node();
    switch (number.kind) {
        case Kind::Whole:
            return double(number.whole);
        case Kind::Unsigned:
            return double(number.positive);
        case Kind::Real:
            return number.real;
        default:
            return otherwise;
    }
}

bool Value::toBool(bool otherwise) const {
    if (node_ && node_->kind == Kind::Text && (node_->view() == "true" || node_->view() == "false"))
        return node_->view() == "true";
    return toDouble(otherwise) != 0;
}

std::string Value::toString(std::string_view otherwise) const {
    if (isNull() || isList() || isObject()) return std::string(otherwise);
    if (node_->kind == Kind::Text) return std::string(node_->view());
    std::string text;
    node_->write(text);
    return text;
}

std::string Value::toJson() const {
    std::string json;
    if (isNull()) return "null";
    node_->write(json);
    return json;
}

void Value::Node::write(std::string& json) const {
    const auto out = std::back_inserter(json);
    switch (kind) {
        case Kind::Null:
        case Kind::Broken:
            json += "null";
            break;
        case Kind::Bool:
            json += whole ? "true" : "false";
            break;
        case Kind::Whole:
            fmt::format_to(out, "{}", whole);
            break;
        case Kind::Unsigned:
            fmt::format_to(out, "{}", positive);
            break;
        case Kind::Real:
            fmt::format_to(out, "{}", real);
            break;
        case Kind::Text:
            if (!simdjson::validate_utf8(view())) {
                const std::string repaired = utf8::repaired(view());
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

Value::Value(const char* text) : Value(text ? Value(std::string_view(text)) : Value()) {}

Value::Value(std::string_view text) {
    const auto document = std::make_shared<Document>();
    document->root = document->text(text);
    *this = Document::valueOf(document);
}

Value::Value(bool yes, Yes) : node_(std::make_shared<Node>(Node{.kind = Kind::Bool, .whole = yes})) {}

Value::Value(long long number, Whole) : node_(std::make_shared<Node>(Node{.kind = Kind::Whole, .whole = number})) {}

Value::Value(double number, Real) {
    if (std::isfinite(number)) node_ = std::make_shared<Node>(Node{.kind = Kind::Real, .real = number});
}

Value Value::array(const std::vector<Value>& items) {
    const auto document = std::make_shared<Document>(items.size() * sizeof(Node));
    Node* item = document->nodes(items.size());
    document->root = {.kind = Kind::List, .size = std::uint32_t(items.size()), .items = item};
    for (const Value& value : items)
        document->root.holds(*item++ = value.isNull() ? Node() : document->copy(*value.node_));
    return Document::valueOf(document);
}

Value Value::object(const std::vector<Entry>& entries) {
    const auto document = std::make_shared<Document>(2 * entries.size() * sizeof(Node));
    Node* const items = document->nodes(2 * entries.size());
    document->root = {.kind = Kind::Object, .size = std::uint32_t(entries.size()), .items = items};
    Node* item = items;
    for (const Entry& entry : entries) {
        *item++ = document->text(entry.key.toString());
        document->root.holds(*item++ = entry.value.isNull() ? Node() : document->copy(*entry.value.node_));
    }
    Document::sortIfCounted(document->root, items);
    return Document::valueOf(document);
}

Value Value::with(const std::vector<Entry>& more) const {
    std::vector<Entry> all = entries();
    for (const Entry& entry : more) {
        const auto same = [&](const Entry& old) { return old.key.toString() == entry.key.toString(); };
        const auto old = std::find_if(all.begin(), all.end(), same);
        if (old != all.end())
            old->value = entry.value;
        else
            all.push_back(entry);
    }
    return object(all);
}

std::ostream& operator<<(std::ostream& out, const Value& value) {
    return out << value.toJson();
}
