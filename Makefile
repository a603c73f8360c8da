.PHONY: run test attack audit fuzz bench shots eye flicker week format setup

run: build/build.ninja
	cmake --build build --target client
	build/client --standin

# With the address and undefined-behaviour sanitizers. Some of them: make test ONLY='Bag*'
ONLY ?= *
test: build-checked/build.ninja
	cmake --build build-checked --target tests
	tools/test build-checked/tests --gtest_filter='$(ONLY)'

# Random touches on every screen of tests/attack.txt, and each control of all that is registered, while the servers tell
# nonsense: make attack SEEDS='7 8' ONLY='*pet*'
SEEDS ?= 1 2 3 4
attack: build-checked/build.ninja
	cmake --build build-checked --target tests
	for seed in $(SEEDS); do SEED=$$seed tools/test build-checked/tests --gtest_also_run_disabled_tests \
		--gtest_filter='Everywhere/DISABLED_Attack*.$(ONLY)' || exit 1; done

# A curious player on all these screens, in three accounts: whether the client knows what the servers do, takes only
# what it names, and offers only what is accepted. A line for each cause, with its picture; even seeds disturb him.
TOUCHES ?= 40
audit: build-checked/build.ninja
	cmake --build build-checked --target tests
	mkdir -p shots
	for seed in $(SEEDS); do SEED=$$seed TOUCHES=$(TOUCHES) tools/test build-checked/tests \
		--gtest_also_run_disabled_tests --gtest_filter='DISABLED_Everywhere/Audit*.$(ONLY)'; done | \
		awk -F'\t' 'NF == 5 && !told[$$2, $$3]++' | tee shots/audit.txt

# Looks for inputs that break the parsers of whatever comes from outside: make fuzz SECONDS_EACH=600 ONLY='Reply'
SECONDS_EACH ?= 60
fuzz: build-fuzz/build.ninja
	cmake --build build-fuzz --target fuzzers
	tools/fuzz build-fuzz $(SECONDS_EACH) '$(ONLY)'

bench: build/build.ninja
	cmake --build build --target client bench
	@build/bench

# What the pilot's scripts see, into shots/.
SHOTS ?= shots
shots: build/build.ninja
	cmake --build build --target client
	ls tests/pilot/*.txt | grep -v _again | xargs -P $$(nproc) -I{} tools/play build/client {} --shots $(SHOTS) $(LOOK)

# What cannot be read on these pictures, in four shapes of the screen and with all values at their widest: a line for
# each cause, with one of its pictures.
eye:
	mkdir -p shots
	(for size in 640x960 640x853 768x1024 640x1386; do \
		$(MAKE) shots SHOTS=shots/$$size LOOK="--eye --size $$size"; done; \
		FIRST=tests/pilot/widest.txt $(MAKE) shots SHOTS=shots/widest LOOK=--eye) | \
		awk -F'\t' 'NF == 6 && !told[$$2, $$3]++' | tee shots/flaws.txt

# Where the screen blinks or jumps while the pilot's scripts play: a line for each place, with a picture that shows the
# frames before, during and after.
flicker:
	mkdir -p shots
	$(MAKE) shots LOOK="--flicker --size 320x480" | awk -F'\t' 'NF == 5 && !told[$$2, $$3]++' | tee shots/flicker.txt

# A newcomer's first week, four visits a day, without any help. What he sees goes into shots/week.
week: build/build.ninja
	cmake --build build --target client
	data=$$(mktemp -d); now=1400050800; visit=1; day="day later later later"; \
		for part in first second later later $$day $$day $$day $$day $$day day later later last; do \
		TZ=UTC build/client --standin --offscreen --seed 1 --now $$now --data $$data --pilot tests/pilot/week/$$part.txt \
			--shots shots/week/$$visit || exit 1; now=$$((now + 21600)); visit=$$((visit + 1)); done; rm -r $$data

format:
	clang-format -i $$(find src standin tests bench tools -name '*.cpp' -o -name '*.h')

build/build.ninja: | setup
	cmake -S . -B build -G Ninja

build-checked/build.ninja: | setup
	cmake -S . -B build-checked -G Ninja -DCHECKED=ON

build-fuzz/build.ninja: | setup
	tools/setup clang libclang-rt-dev
	CXX=clang++ cmake -S . -B build-fuzz -G Ninja -DFUZZ=ON

setup:
	@tools/setup
