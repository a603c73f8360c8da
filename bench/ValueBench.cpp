/*
 * Times how long a large compressed reply takes to unpack, parse and read. The benchmarks share
 * one reply, which is built on first use and then kept, so they work on the same bytes. One
 * unpacks and parses with simdjson alone, the next goes on to a complete Value, and the difference
 * between them is the price of building the Value. The last unpacks once outside its loop and
 * times nothing but field lookups.
 */
#include <benchmark/benchmark.h>
#include <simdjson.h>

#include "engine/Codec.h"
#include "engine/Value.h"

namespace {
// A megabyte as a game server sends it: many heroes, mostly numbers, some short texts.
const std::string& packedReply() {
    static const std::string packed = [] {
        std::string json = R"({"0":"","1":[)";
        for (unsigned i = 0, chance = 1; json.size() < 1'000'000; ++i) {
            // Unsigned overflow wraps, and the sequence starts from 1, so no outside randomness
            // enters the data. The division drops the low 16 bits, which repeat quickly in such a
            // generator. any(100) gives 0 to 99.
            const auto any = [&](unsigned most) { return (chance = chance * 1103515245 + 12345) / 65536 % most; };
            if (i > 0) json += ',';
            json += fmt::format(
                R"({{"objId":{},"resId":{},"level":{},"cls":{},"star":{},"exp":{},"name":"英雄{}","lock":{},"base":[{},{},{},{}],)"
                R"("propsN":[{{"idx":{},"val":{}}},{{"idx":{},"val":{}}}],"rate":0.{}}})",
                any(60000) * 1000 + i, any(900) + 1000, any(100), any(11), any(6), any(60000), any(900), any(2),
                any(9000), any(9000), any(9000), any(9000), any(80), any(3000), any(80), any(3000), any(100));
        }
        return deflate(json + "]}");
    }();
    return packed;
}

void inflateAndParseOnly(benchmark::State& state) {
    simdjson::dom::parser parser;
    for (auto _ : state) {
        const std::string json = *inflate(packedReply());
        benchmark::DoNotOptimize(parser.parse(json).error());
    }
}
BENCHMARK(inflateAndParseOnly)->Unit(benchmark::kMillisecond);

void inflateToValue(benchmark::State& state) {
    for (auto _ : state) benchmark::DoNotOptimize(Value::parse(*inflate(packedReply())));
}
BENCHMARK(inflateToValue)->Unit(benchmark::kMillisecond);

void readEveryField(benchmark::State& state) {
    const Value reply = Value::parse(*inflate(packedReply()));
    for (auto _ : state) {
        long long sum = 0;
        for (const Value& hero : reply["1"])
            for (const char* key : {"objId", "resId", "level", "cls", "star", "exp", "rate"}) sum += hero[key].toInt();
        benchmark::DoNotOptimize(sum);
    }
}
BENCHMARK(readEveryField)->Unit(benchmark::kMillisecond);
}  // namespace
