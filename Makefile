.PHONY: run test attack audit fuzz bench shots eye flicker week format setup

run: build/build.ninja
	cmake --build build --target client
	build/client --standin

# Runs the tests with the sanitizers for addresses and undefined behaviour. ONLY selects some: make test ONLY='Bag*'
ONLY ?= *
test: build-checked/build.ninja
	cmake --build build-checked --target tests
	tools/test build-checked/tests --gtest_filter='$(ONLY)'

# Touches every screen of tests/attack.txt at random, and each control of all registered screens and popups, while the
# servers send damaged replies: make attack SEEDS='7 8' ONLY='*pet*'
SEEDS ?= 1 2 3 4
attack: build-checked/build.ninja
	cmake --build build-checked --target tests
	for seed in $(SEEDS); do SEED=$$seed tools/test build-checked/tests --gtest_also_run_disabled_tests \
		--gtest_filter='Everywhere/DISABLED_Attack*.$(ONLY)' || exit 1; done

# Plays at random on the same screens, with three accounts. Checks that the client shows what the servers know, spends
# only what it has announced, and offers nothing that the servers refuse. Prints a line with a picture for each cause.
# With even seeds, replies are lost and the window changes.
TOUCHES ?= 40
audit: build-checked/build.ninja
	cmake --build build-checked --target tests
	mkdir -p shots
	for seed in $(SEEDS); do SEED=$$seed TOUCHES=$(TOUCHES) tools/test build-checked/tests \
		--gtest_also_run_disabled_tests --gtest_filter='DISABLED_Everywhere/Audit*.$(ONLY)'; done | \
		awk -F'\t' 'NF == 5 && !told[$$2, $$3]++' | tee shots/audit.txt

# Looks for inputs that break the parsers of files and replies: make fuzz SECONDS_EACH=600 ONLY='Reply'
SECONDS_EACH ?= 60
fuzz: build-fuzz/build.ninja
	cmake --build build-fuzz --target fuzzers
	tools/fuzz build-fuzz $(SECONDS_EACH) '$(ONLY)'

bench: build/build.ninja
	cmake --build build --target client bench
	@build/bench

# Plays all pilot scripts and saves their pictures in shots/.
SHOTS ?= shots
shots: build/build.ninja
	cmake --build build --target client
	ls tests/pilot/*.txt | grep -v _again | xargs -P $$(nproc) -I{} tools/play build/client {} --shots $(SHOTS) $(LOOK)

# Looks for texts that are hard to read on these pictures, in four window sizes and with the widest possible values.
# Prints a line for each cause, with one of its pictures.
eye:
	mkdir -p shots
	(for size in 640x960 640x853 768x1024 640x1386; do \
		$(MAKE) shots SHOTS=shots/$$size LOOK="--eye --size $$size"; done; \
		FIRST=tests/pilot/widest.txt $(MAKE) shots SHOTS=shots/widest LOOK=--eye) | \
		awk -F'\t' 'NF == 6 && !told[$$2, $$3]++' | tee shots/flaws.txt

# Looks for places where the screen blinks or jumps during the pilot scripts. Prints a line for each, with a picture of
# the frames before, during and after.
flicker:
	mkdir -p shots
	$(MAKE) shots LOOK="--flicker --size 320x480" | awk -F'\t' 'NF == 5 && !told[$$2, $$3]++' | tee shots/flicker.txt

# Plays a new player's first week, with four visits a day and no help. The pictures are saved in shots/week.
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
