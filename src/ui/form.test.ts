import { expect, it } from 'vitest';
import { fakePlatform } from '../platform/fake';
import { Form } from './form';

fakePlatform();

class Profile extends Form<{ readonly name: string; readonly email: string }> {
  values = { name: '', email: '' };
  sent: string[] = [];
  answer = (_errors: { name?: string; email?: string }) => {};
  fail = () => {};

  save() {
    return this.submit(({ name, email }) => {
      this.sent = [...this.sent, `${name} ${email}`];
      return new Promise((resolve, reject) => {
        this.answer = resolve;
        this.fail = () => reject(new Error('gone'));
      });
    });
  }
}

it('sends once for fast taps, keeps what was typed, and blames only what was sent', async () => {
  const profile = new Profile();
  profile.field('name').onInput('Mira');
  profile.field('email').onInput('mira');
  const saving = [profile.save(), profile.save()];
  profile.field('email').onInput('mira@alder.test');
  profile.answer({ name: 'Taken.', email: 'No address.' });
  await Promise.all(saving);
  expect(profile.sent).toEqual(['Mira mira']);
  expect(profile.field('name')).toMatchObject({ value: 'Mira', error: 'Taken.' });
  expect(profile.field('email')).toMatchObject({ value: 'mira@alder.test', error: '' });
  profile.field('name').onInput('Mira T');
  expect(profile.field('name').error).toBe('');
});

it('can be sent again after whatever went wrong', async () => {
  const profile = new Profile();
  profile.field('name').onInput('Mira');
  const saving = profile.save();
  profile.fail();
  await expect(saving).rejects.toThrow('gone');
  expect([profile.busy, profile.values.name]).toEqual([false, 'Mira']);
});
