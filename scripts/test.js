/**
 * Runs every test: those of the modules, then the journeys through the built app. What is named on the command
 * line chooses among them.
 */
import { spawnSync } from 'node:child_process';
import { existsSync, mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join, relative } from 'node:path';

const folder = mkdtempSync(join(tmpdir(), 'osmire-test-'));
const report = join(folder, 'report.json');

/** What `readResults` finds in the report of a test runner: a name, an outcome and milliseconds for each test. */
function run(runner, args, readResults) {
  rmSync(report, { force: true });
  const { status, signal } = spawnSync('npx', [runner, ...args, ...process.argv.slice(2)], {
    env: { ...process.env, PLAYWRIGHT_JSON_OUTPUT_FILE: report },
    stdio: 'inherit',
  });
  const results = existsSync(report)
    ? readResults(JSON.parse(readFileSync(report, 'utf8'))).flat(Infinity)
    : [];
  // It may also break down between the tests, or before the first one.
  if (status !== 0 && !results.some(({ outcome }) => outcome === 'failed')) {
    console.error(`\n${runner} ended early: ${signal ?? `exit code ${status}`}`);
    results.push({ name: runner, outcome: 'failed', time: 0 });
  }
  return results;
}

const modules = ({ testResults }) =>
  testResults.map(({ name, assertionResults }) =>
    assertionResults.map(({ fullName, status, duration = 0, failureMessages = [] }) => ({
      name: `${relative('.', name)}: ${fullName}`,
      outcome: ['passed', 'failed'].includes(status) ? status : 'skipped',
      isShaky: status === 'passed' && failureMessages.length > 0,
      time: duration,
    })),
  );

const journeys = ({ suites = [], specs = [] }) => [
  ...suites.map(journeys),
  ...specs.map(({ file, title, tests }) =>
    tests.map(({ status, results }) => ({
      name: `e2e/${file}: ${title}`,
      outcome: { expected: 'passed', flaky: 'passed', skipped: 'skipped' }[status] ?? 'failed',
      isShaky: status === 'flaky',
      time: results.reduce((sum, { duration }) => sum + duration, 0),
    })),
  ),
];

const results = [
  ...run(
    'vitest',
    ['run', '--passWithNoTests', '--reporter=dot', '--reporter=json', `--outputFile=${report}`],
    modules,
  ),
  ...run('playwright', ['test', '--pass-with-no-tests', '--reporter=dot,json'], journeys),
];
rmSync(folder, { recursive: true });

console.log('\nThe slowest tests:');
for (const { name, time } of results.sort((a, b) => b.time - a.time).slice(0, 10)) {
  console.log(`${(time / 1000).toFixed(1).padStart(6)} s  ${name}`);
}
const shaky = results.filter(({ isShaky }) => isShaky);
if (shaky.length > 0) console.log('\nPassed only at the second try, and have a race to find:');
for (const { name } of shaky) console.log(`  ${name}`);
const count = (outcome) => results.filter((result) => result.outcome === outcome).length;
const skipped = count('skipped');
console.log(
  `\n${count('passed')} passed, ${count('failed')} failed${skipped ? `, ${skipped} skipped` : ''}`,
);
if (count('failed') > 0) process.exitCode = 1;
