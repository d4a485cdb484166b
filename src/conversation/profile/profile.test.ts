/*
 * Checks the values that others write into a profile. A refused banner or colour must give exactly
 * the gradient made from the name, while links and dates must stay readable as they were typed.
 * Both tests compare finished strings, so a change in format shows here.
 */
import { expect, test } from 'vitest';
import { profileBanner } from './profileBanner';
import { birthdayText, websiteLink } from './profileDetails';

const nobody = { bannerUrl: null, accentColor: null, username: 'sam' };

test('what others write about themselves loads nothing from elsewhere and stays inside its style', () => {
  const plain = profileBanner(nobody);
  expect(profileBanner(nobody)).toEqual(plain);
  for (const bannerUrl of ['https://spy.example/a.png', '//spy.example/a', 'data:image/png,x']) {
    expect(profileBanner({ ...nobody, bannerUrl })).toEqual(plain);
  }
  // The last one begins with a valid colour and is refused because the pattern is anchored at both
  // ends.
  for (const accentColor of ['red', '#fff', '#112233), url(https://spy.example/a)']) {
    expect(profileBanner({ ...nobody, accentColor })).toEqual(plain);
  }
  // The added 66 is the alpha, 40% opaque.
  expect(profileBanner({ ...nobody, accentColor: '#112233' }).backgroundImage).toContain(
    '#11223366',
  );
  // The quote must come out as %22, or it would end the url("...") early.
  const own = profileBanner({ ...nobody, bannerUrl: '/files/a.png?x=")' }).backgroundImage;
  expect(own).toBe(`url("${location.origin}/files/a.png?x=%22)")`);
});

test('addresses and birthdays are shown as people write them', () => {
  expect(websiteLink('sam.example')).toEqual({ href: 'https://sam.example', label: 'sam.example' });
  expect(websiteLink('http://sam.example').href).toBe('http://sam.example');
  // Before the @ stands only a user name; the host is evil.example, so the label has to name it.
  const disguised = 'https://bank.example@evil.example/login';
  expect(websiteLink(disguised).label).toBe('bank.example@evil.example/login (evil.example)');
  expect(websiteLink('javascript:alert(1)').href).toBe('https://javascript:alert(1)');
  // A bare day is formatted in UTC, so it stays May 4 in every time zone.
  expect(birthdayText('1990-05-04')).toBe('May 4');
  expect(birthdayText('in spring')).toBe('in spring');
});
